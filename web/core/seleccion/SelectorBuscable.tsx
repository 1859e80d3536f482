import { ChevronDown, Search } from 'lucide-react'
import { type KeyboardEvent, useId, useMemo, useRef, useState } from 'react'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'
import { useCampo } from '@/ui/Campo.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { Entrada, estiloEntrada } from '@/ui/Entrada.tsx'
import { RejillaVirtual } from '@/ui/RejillaVirtual.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface SelectorBuscableProps<Valor extends string> {
  readonly valor: Valor | undefined
  readonly onCambio: (valor: Valor) => void
  readonly opciones: readonly OpcionDeSelector<Valor>[]
  readonly placeholder: string
  readonly disabled?: boolean
  readonly className?: string
  readonly 'aria-label'?: string
}

/** One choice out of hundreds, found by typing. For a short list take `Selector`. */
export function SelectorBuscable<Valor extends string>({
  valor,
  onCambio,
  opciones,
  placeholder,
  disabled,
  className,
  ...resto
}: SelectorBuscableProps<Valor>) {
  const [abierto, setAbierto] = useState(false)
  const elegida = opciones.find((opcion) => opcion.valor === valor)
  return (
    // Modal, because a dialog around it would keep its list from scrolling.
    <Emergente modal open={abierto} onOpenChange={setAbierto}>
      <EmergenteDisparador
        {...useCampo()}
        disabled={disabled}
        className={unirClases(
          estiloEntrada,
          'flex min-h-11 items-center justify-between gap-2 py-1 text-left',
          className,
        )}
        {...resto}
      >
        <span className={unirClases('line-clamp-2 leading-tight', !elegida && 'text-muted-foreground')}>
          {elegida?.etiqueta ?? placeholder}
        </span>
        <ChevronDown className="size-4 shrink-0 text-muted-foreground" aria-hidden />
      </EmergenteDisparador>
      <EmergenteContenido
        align="start"
        className="z-60 flex h-80 w-(--radix-popover-trigger-width) min-w-72 flex-col gap-2 overflow-hidden p-2"
      >
        <Busqueda
          opciones={opciones}
          onElegir={(elegido) => {
            setAbierto(false)
            onCambio(elegido)
          }}
        />
      </EmergenteContenido>
    </Emergente>
  )
}

interface Buscable<Opcion> {
  readonly opcion: Opcion
  readonly nombre: string
}

/** Words that begin with the search come first, for Enter: "tor" means the tortillas, not the meat "al pastor". */
function buscar<Opcion>(buscables: readonly Buscable<Opcion>[], buscado: string): readonly Opcion[] {
  const halladas = buscables.filter(({ nombre }) => nombre.includes(buscado))
  const empieza = ({ nombre }: Buscable<Opcion>) => ` ${nombre}`.includes(` ${buscado}`)
  return [...halladas.filter(empieza), ...halladas.filter((una) => !empieza(una))].map(({ opcion }) => opcion)
}

interface BusquedaProps<Valor extends string> {
  readonly opciones: readonly OpcionDeSelector<Valor>[]
  readonly onElegir: (valor: Valor) => void
}

function Busqueda<Valor extends string>({ opciones, onElegir }: BusquedaProps<Valor>) {
  const [texto, setTexto] = useState('')
  // An id of its own: that of the field around the selector belongs to the button.
  const id = useId()
  const lista = useRef<HTMLDivElement>(null)
  const buscables = useMemo(
    () => opciones.map((opcion) => ({ opcion, nombre: normalizarBusqueda(opcion.etiqueta) })),
    [opciones],
  )
  const buscado = normalizarBusqueda(texto.trim())
  const halladas = useMemo(() => buscar(buscables, buscado), [buscables, buscado])

  function alTeclear(evento: KeyboardEvent): void {
    const [primera] = halladas
    if (evento.key === 'Enter') {
      // Within a form, Enter would send the form.
      evento.preventDefault()
      if (primera && buscado) onElegir(primera.valor)
    }
    if (evento.key === 'ArrowDown') {
      evento.preventDefault()
      lista.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus()
    }
  }

  return (
    <>
      <div className="relative">
        <Search
          aria-hidden
          className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
        />
        <Entrada
          id={id}
          autoFocus
          autoComplete="off"
          aria-label="Buscar"
          placeholder="Buscar…"
          value={texto}
          onChange={(evento) => setTexto(evento.target.value)}
          onKeyDown={alTeclear}
          className="pl-10"
        />
      </div>
      <div ref={lista} className="flex min-h-0 flex-1 flex-col">
        {halladas.length > 0 ? (
          <RejillaVirtual
            key={buscado}
            etiqueta="Opciones"
            elementos={halladas}
            clave={({ valor }) => valor}
            altoFila={3.25}
            alElegir={({ valor }) => onElegir(valor)}
            className="min-h-0 flex-1"
            claseElemento="rounded-lg border-0 bg-transparent"
          >
            {({ etiqueta }) => <span className="line-clamp-2 leading-tight">{etiqueta}</span>}
          </RejillaVirtual>
        ) : (
          <p className="py-8 text-center text-sm text-muted-foreground">Sin resultados</p>
        )}
      </div>
    </>
  )
}
