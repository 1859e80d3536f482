/*
 * Draws one row of the section list, from which a section is chosen, hidden, moved, copied or
 * removed. The row keeps no state: edits go to cambiar as functions that turn the current site
 * into the next, while choice and order are reported to the caller. Dragging has no handlers here;
 * the row is only marked draggable and carries its place in data-lugar.
 */
import { ArrowDown, ArrowUp, Copy, Ellipsis, Eye, EyeOff, GripVertical, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { MAX_SECCIONES, nombreDeSeccion, SECCIONES_UNICAS } from '@/builder/documento/catalogoSecciones.ts'
import { actualizarSeccion, duplicarSeccion } from '@/builder/documento/listaSecciones.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { Cambiar } from '@/builder/editor/EdicionSitio.ts'
import { irAlPanel } from '@/builder/secciones/caminoDelTeclado.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Menu, MenuContenido, MenuDisparador, MenuItem, MenuSeparador } from '@/ui/Menu.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * memo compares these props by identity. The caller has to pass the same functions and untouched
 * section objects from one render to the next, or rows are drawn again without need.
 */
interface ElementoSeccionProps {
  readonly seccion: SeccionSitio
  /**
   * Counts from 0: in a list of 5 the row at 0 cannot go up and the row at 4 cannot go down.
   */
  readonly lugar: number
  /** How many sections the page has. */
  readonly total: number
  readonly elegida: boolean
  /** Whether what is being dragged would land here. */
  readonly esDestino: boolean
  readonly onElegir: (id: string | null) => void
  readonly cambiar: Cambiar
  readonly mover: (de: number, a: number) => void
}

/** A section in the list, with all that can be done to it as a whole. Drawn again only when it changes itself. */
export const ElementoSeccion = memo((props: ElementoSeccionProps) => {
  const { seccion, lugar, total, elegida, esDestino, onElegir, cambiar, mover } = props
  const { id, tipo, datos } = seccion
  const nombre = nombreDeSeccion(tipo)
  // Only an explicit false hides; a section without the field is visible. The eye button stores
  // this very value as the next visible, so a hidden section (true) becomes visible: true.
  const oculta = seccion.visible === false

  function duplicar(): void {
    // The cast keeps TypeScript from narrowing copia to null, since it does not follow the
    // assignment inside the callback.
    let copia = null as string | null
    // copia is read right after this call, so cambiar has to run the function before it returns.
    // The copy is made from the site that cambiar passes in, not from what this row was drawn
    // with.
    cambiar((sitio) => {
      const { secciones, nuevoId } = duplicarSeccion(sitio.secciones, id)
      copia = nuevoId
      // No new id means that no copy was made, and the same site object goes back unchanged.
      return nuevoId ? { ...sitio, secciones } : sitio
    })
    if (copia) onElegir(copia)
  }

  function eliminar(): void {
    cambiar((sitio) => ({ ...sitio, secciones: sitio.secciones.filter((otra) => otra.id !== id) }))
    // Otherwise the choice would still point to a section that is gone.
    if (elegida) onElegir(null)
    avisar.nota(`${nombre} eliminada`, { descripcion: 'Puedes deshacerlo con ⌘Z.' })
  }

  return (
    <li
      draggable
      data-lugar={lugar}
      className={unirClases(
        'flex items-center rounded-lg border bg-card',
        oculta && 'opacity-55',
        elegida && 'border-foreground inset-ring inset-ring-foreground',
        esDestino && 'outline-2 outline-enfasis outline-dashed',
      )}
    >
      <GripVertical aria-hidden className="ml-1 size-4 shrink-0 cursor-grab text-muted-foreground" />
      <button
        type="button"
        aria-current={elegida || undefined}
        onClick={({ detail }) => {
          // detail counts the presses of a pointer: 1 for a single click, 0 when Enter or the
          // space bar has set off the button.
          onElegir(id)
          // No pointer has pressed it.
          if (detail === 0) irAlPanel()
        }}
        className="min-h-12 min-w-0 flex-1 px-1.5 py-1.5 text-left text-sm"
      >
        <span className="block truncate font-medium">{nombre}</span>
        {textoDe(datos.titulo) && (
          <span className="block truncate text-xs text-muted-foreground">{textoDe(datos.titulo)}</span>
        )}
      </button>
      <BotonIcono
        icono={oculta ? EyeOff : Eye}
        etiqueta={`${oculta ? 'Mostrar' : 'Ocultar'} ${nombre}`}
        aria-pressed={oculta}
        className="w-9"
        onClick={() =>
          cambiar((sitio) => actualizarSeccion(sitio, id, (una) => ({ ...una, visible: oculta })))
        }
      />
      <Menu>
        <MenuDisparador asChild>
          <BotonIcono icono={Ellipsis} etiqueta={`Opciones de ${nombre}`} className="w-9" />
        </MenuDisparador>
        <MenuContenido>
          <MenuItem disabled={lugar === 0} onSelect={() => mover(lugar, lugar - 1)}>
            <ArrowUp aria-hidden />
            Subir
          </MenuItem>
          <MenuItem disabled={lugar === total - 1} onSelect={() => mover(lugar, lugar + 1)}>
            <ArrowDown aria-hidden />
            Bajar
          </MenuItem>
          <MenuItem disabled={SECCIONES_UNICAS.includes(tipo) || total >= MAX_SECCIONES} onSelect={duplicar}>
            <Copy aria-hidden />
            Duplicar
          </MenuItem>
          <MenuSeparador />
          <MenuItem
            disabled={total === 1}
            onSelect={eliminar}
            className="text-destructive [&_svg]:text-destructive"
          >
            <Trash2 aria-hidden />
            Eliminar
          </MenuItem>
        </MenuContenido>
      </Menu>
    </li>
  )
})
