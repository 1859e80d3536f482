import { Palette, Plus } from 'lucide-react'
import { useState } from 'react'
import {
  DESCRIPCION_SECCION,
  NOMBRE_SECCION,
  nombreDeSeccion,
} from '@/builder/documento/catalogoSecciones.ts'
import {
  insertarSeccionDespues,
  moverSeccion,
  nuevaSeccion,
  tiposDisponibles,
} from '@/builder/documento/listaSecciones.ts'
import type { Sitio } from '@/builder/documento/Sitio.ts'
import type { Cambiar } from '@/builder/editor/EdicionSitio.ts'
import { ElementoSeccion } from '@/builder/secciones/ElementoSeccion.tsx'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import { Button } from '@/ui/Button.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'

interface ListaSeccionesProps {
  readonly sitio: Sitio
  /** The chosen section, or null for the site's general style. */
  readonly sel: string | null
  readonly onElegir: (id: string | null) => void
  readonly cambiar: Cambiar
  /** The restaurant's name, for the texts of new sections. */
  readonly nombre: string
}

/** The page's sections in their order: chosen, moved, hidden, copied, deleted and added here. */
export function ListaSecciones({ sitio, sel, onElegir, cambiar, nombre }: ListaSeccionesProps) {
  const { secciones } = sitio
  const [arrastrada, setArrastrada] = useState<number | null>(null)
  const [destino, setDestino] = useState<number | null>(null)
  const [anuncio, setAnuncio] = useState('')
  const [agregando, setAgregando] = useState(false)
  const disponibles = tiposDisponibles(secciones)

  function mover(de: number, a: number): void {
    const seccion = secciones[de]
    if (!seccion || !secciones[a] || de === a) return
    cambiar((actual) => ({ ...actual, secciones: moverSeccion(actual.secciones, de, a) }))
    setAnuncio(`${nombreDeSeccion(seccion.tipo)} ahora está en la posición ${a + 1} de ${secciones.length}.`)
  }

  function agregar(tipo: TipoSeccion): void {
    const nueva = nuevaSeccion(tipo, nombre, secciones)
    cambiar((actual) => ({ ...actual, secciones: insertarSeccionDespues(actual.secciones, nueva, sel) }))
    setAgregando(false)
    onElegir(nueva.id)
  }

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4 p-3">
      <button
        type="button"
        aria-current={sel === null || undefined}
        onClick={() => onElegir(null)}
        className="flex min-h-11 items-center gap-2.5 rounded-lg border px-3 text-sm font-medium hover:bg-accent aria-[current]:border-foreground aria-[current]:inset-ring aria-[current]:inset-ring-foreground"
      >
        <Palette aria-hidden className="size-4 text-muted-foreground" />
        Estilo general
      </button>
      <h2 className="-mb-2 px-1 text-sm font-medium text-muted-foreground">Secciones ({secciones.length})</h2>
      <p aria-live="polite" className="sr-only">
        {anuncio}
      </p>
      <ol className="grid grid-cols-[minmax(0,1fr)] gap-1.5">
        {secciones.map((seccion, lugar) => (
          <ElementoSeccion
            key={seccion.id}
            seccion={seccion}
            lugar={lugar}
            secciones={secciones}
            elegida={seccion.id === sel}
            esDestino={destino === lugar && arrastrada !== lugar}
            onElegir={onElegir}
            cambiar={cambiar}
            mover={mover}
            arrastre={{
              draggable: true,
              onDragStart: ({ dataTransfer }) => {
                dataTransfer.effectAllowed = 'move'
                dataTransfer.setData('text/plain', seccion.id)
                setArrastrada(lugar)
              },
              onDragOver: (evento) => {
                evento.preventDefault()
                setDestino(lugar)
              },
              onDragLeave: ({ currentTarget, relatedTarget }) => {
                // Moving on to a part of the same section leaves nothing.
                if (currentTarget.contains(relatedTarget as Node | null)) return
                setDestino((marcada) => (marcada === lugar ? null : marcada))
              },
              onDrop: (evento) => {
                evento.preventDefault()
                if (arrastrada !== null) mover(arrastrada, lugar)
                setArrastrada(null)
                setDestino(null)
              },
              onDragEnd: () => {
                setArrastrada(null)
                setDestino(null)
              },
            }}
          />
        ))}
      </ol>
      <Emergente open={agregando} onOpenChange={setAgregando}>
        <EmergenteDisparador asChild>
          <Button variant="outline" disabled={disponibles.length === 0}>
            <Plus aria-hidden />
            Agregar sección
          </Button>
        </EmergenteDisparador>
        <EmergenteContenido align="start" className="p-2">
          <p className="px-2 py-1.5 text-sm text-muted-foreground">
            {sel ? 'Se agrega después de la sección elegida.' : 'Se agrega al final.'}
          </p>
          {disponibles.map((tipo) => (
            <button
              key={tipo}
              type="button"
              onClick={() => agregar(tipo)}
              className="grid w-full rounded-lg px-2 py-2 text-left text-sm hover:bg-accent focus-visible:-outline-offset-2"
            >
              <span className="font-medium">{NOMBRE_SECCION[tipo]}</span>
              <span className="text-muted-foreground">{DESCRIPCION_SECCION[tipo]}</span>
            </button>
          ))}
        </EmergenteContenido>
      </Emergente>
    </div>
  )
}
