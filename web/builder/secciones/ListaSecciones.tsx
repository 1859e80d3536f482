/*
 * Draws the list of a page's sections and turns clicks and drags into edits of the site. It keeps
 * no copy of the order: sections come in through `sitio`, each edit goes out as a function given
 * to `cambiar`, and the list shows whatever is handed back. Its own state covers just the drag
 * under way, the open menu and the sentence for screen readers. The drag handlers sit on the list
 * as a whole and find the row by its `data-lugar` attribute, so the rows have to carry their place
 * there.
 */
import { Palette, Plus } from 'lucide-react'
import { useCallback, useState } from 'react'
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
  /** Places in the list; -1 while nothing is dragged. */
  const [arrastrada, setArrastrada] = useState(-1)
  const [destino, setDestino] = useState(-1)
  const [anuncio, setAnuncio] = useState('')
  const [agregando, setAgregando] = useState(false)
  // When nothing is left to add, this is empty and the button that opens the menu is disabled.
  const disponibles = tiposDisponibles(secciones)

  const mover = useCallback(
    (de: number, a: number) => {
      // Filled in by the function below and read after `cambiar`, so a move is announced only if
      // that function has run by then and really moved something.
      let dicho = ''
      cambiar((actual) => {
        const movidas = moverSeccion(actual.secciones, de, a)
        const movida = movidas[a]
        // Getting the same array back means that nothing moved. A drop beside the rows arrives as
        // `a` = -1, where no section is found. Both return `actual` itself, so the site is not
        // replaced by an equal copy.
        if (movidas === actual.secciones || !movida) return actual
        // Places count from 0 but are read out from 1: moving the first of five sections to place
        // 2 says "posición 3 de 5".
        dicho = `${nombreDeSeccion(movida.tipo)} ahora está en la posición ${a + 1} de ${movidas.length}.`
        return { ...actual, secciones: movidas }
      })
      if (dicho) setAnuncio(dicho)
    },
    [cambiar],
  )

  // Runs after a drop and again when the drag ends, which also covers a drag that is cancelled or
  // let go outside the list.
  function terminarArrastre(): void {
    setArrastrada(-1)
    setDestino(-1)
  }

  function agregar(tipo: TipoSeccion): void {
    // Made before `cambiar` is called, because its id is needed again below to choose it. The
    // insertion itself works on the sections as they are at that moment.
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
      <ol
        className="grid grid-cols-[minmax(0,1fr)] gap-1.5"
        onDragStart={({ target, dataTransfer }) => {
          const lugar = lugarDe(target)
          dataTransfer.effectAllowed = 'move'
          // Some browsers start no drag unless data is set. The id is not read back: the drop
          // relies on `arrastrada`.
          dataTransfer.setData('text/plain', secciones[lugar]?.id ?? '')
          setArrastrada(lugar)
        }}
        onDragOver={(evento) => {
          // Without this the browser refuses the drop, and `onDrop` never runs.
          evento.preventDefault()
          setDestino(lugarDe(evento.target))
        }}
        onDragLeave={({ relatedTarget }) => {
          // Moving on to another part of the list marks that one.
          if (lugarDe(relatedTarget) < 0) setDestino(-1)
        }}
        onDrop={(evento) => {
          evento.preventDefault()
          // Something dragged in from elsewhere, such as a file, never set `arrastrada`, so it is
          // still -1 and moves nothing.
          if (arrastrada >= 0) mover(arrastrada, lugarDe(evento.target))
          terminarArrastre()
        }}
        onDragEnd={terminarArrastre}
      >
        {secciones.map((seccion, lugar) => (
          <ElementoSeccion
            key={seccion.id}
            seccion={seccion}
            lugar={lugar}
            total={secciones.length}
            elegida={seccion.id === sel}
            esDestino={arrastrada >= 0 && destino === lugar && arrastrada !== lugar}
            onElegir={onElegir}
            cambiar={cambiar}
            mover={mover}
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

/** The place of the section that an event happened in; -1 beside them. */
function lugarDe(donde: EventTarget | null): number {
  // Climbs from the innermost element, perhaps an icon, to its row: `data-lugar="2"` gives 2. The
  // target may also be null, as when the pointer leaves the window, or a text node; both give -1.
  const seccion = donde instanceof Element && donde.closest<HTMLElement>('[data-lugar]')
  return seccion ? Number(seccion.dataset.lugar) : -1
}
