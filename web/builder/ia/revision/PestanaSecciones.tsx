/*
 * Lists the sections of the page so that the owner can reorder, hide, open and edit them. The
 * sections come in as a prop and each change leaves through `setRev`, while the component itself
 * keeps just the open row, the drag in progress and the last announcement. Dragging and the arrow
 * buttons end in the same `mover`, so both reorder and announce alike. Edits of a single section
 * go through `cambiar`, which finds it by id, whereas moves work with positions.
 */
import { ArrowDown, ArrowUp, ChevronDown, Eye, EyeOff, GripVertical } from 'lucide-react'
import { useState } from 'react'
import { moverSeccion } from '@/builder/documento/listaSecciones.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { CambiarRevision } from '@/builder/ia/revision/EdicionIA.ts'
import { ETIQUETAS_SECCION_IA } from '@/builder/ia/revision/revisarParaPublicar.ts'
import { EditorContenidoSeccion } from '@/builder/secciones/EditorContenidoSeccion.tsx'
import type { FotoBorrador } from '@/builder/secciones/FotoBorrador.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface PestanaSeccionesProps {
  readonly secciones: readonly SeccionSitio[]
  readonly setRev: CambiarRevision
  readonly fotos: readonly FotoBorrador[]
  /**
   * Takes the section's id as well; the row adds it, so the editor inside passes nothing but the
   * instructions.
   */
  readonly onRegenerar: (id: string, instrucciones: string) => Promise<unknown>
  /**
   * When false, a notice about the month's allowance appears under the list, and the open editor
   * is told too.
   */
  readonly puedeRegenerar: boolean
}

/**
 * A type without a label is shown by its raw name, so a row is not left nameless.
 */
const nombreDe = ({ tipo }: SeccionSitio) => ETIQUETAS_SECCION_IA[tipo] ?? tipo

/** The page's sections: their order, whether they show, and what they say. */
export function PestanaSecciones({
  secciones,
  setRev,
  fotos,
  onRegenerar,
  puedeRegenerar,
}: PestanaSeccionesProps) {
  // Held by id and not by position, so a section stays open when it moves. One id means that
  // opening a row closes the one before.
  const [abierta, setAbierta] = useState<string | null>(null)
  // Positions in the list as rendered: the row being dragged and the row under the pointer. Null
  // means that no drag of these rows is going on; 0 is a valid position, so test against null and
  // not for truth.
  const [arrastrada, setArrastrada] = useState<number | null>(null)
  const [destino, setDestino] = useState<number | null>(null)
  const [anuncio, setAnuncio] = useState('')

  // Maps over the sections of the revision that `setRev` hands in, so other changes made meanwhile
  // are kept. An id that is no longer there changes nothing.
  const cambiar = (id: string, cambio: (seccion: SeccionSitio) => SeccionSitio) =>
    setRev((antes) => ({
      ...antes,
      secciones: antes.secciones.map((una) => (una.id === id ? cambio(una) : una)),
    }))

  function mover(de: number, a: number): void {
    const seccion = secciones[de]
    // Both positions must exist in the list; a move beyond either end does nothing and announces
    // nothing.
    if (!seccion || !secciones[a]) return
    setRev((antes) => ({ ...antes, secciones: moverSeccion(antes.secciones, de, a) }))
    // Positions are counted from 1 for the listener: moving the first of four sections down calls
    // `mover(0, 1)` and announces position 2 of 4. The text lands in the polite live region, since
    // a screen reader would not otherwise learn of the new order.
    setAnuncio(`${nombreDe(seccion)} ahora está en la posición ${a + 1} de ${secciones.length}.`)
  }

  // Runs after a drop and again at the end of the drag. The second call also covers a drag that
  // was given up outside the list, which would otherwise leave a row outlined.
  function soltar(): void {
    setArrastrada(null)
    setDestino(null)
  }

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <p className="text-sm text-pretty text-muted-foreground">
        Arrastra para cambiar el orden, o usa las flechas. El ojo muestra u oculta la sección.
      </p>
      <p aria-live="polite" className="sr-only">
        {anuncio}
      </p>
      <ol className="grid grid-cols-[minmax(0,1fr)] gap-2">
        {secciones.map((seccion, lugar) => {
          const { id, datos } = seccion
          const nombre = nombreDe(seccion)
          // Just an explicit `false` hides; a section without the field counts as shown. The eye
          // button writes this value back as `visible`, which flips it: hidden (true) becomes
          // visible true, shown (false) becomes visible false.
          const oculta = seccion.visible === false
          const estaAbierta = abierta === id
          return (
            <li
              key={id}
              className={unirClases(
                'rounded-xl border bg-card',
                destino === lugar && arrastrada !== lugar && 'outline-2 outline-enfasis outline-dashed',
              )}
            >
              {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrows in it do the same */}
              <div
                draggable
                onDragStart={({ dataTransfer }) => {
                  dataTransfer.effectAllowed = 'move'
                  // Some browsers start a drag only if it carries data. The drop does not read
                  // this id; it takes the position from `arrastrada`.
                  dataTransfer.setData('text/plain', id)
                  setArrastrada(lugar)
                }}
                onDragOver={(evento) => {
                  // Without this the browser does not accept the row as a drop target, and
                  // `onDrop` would not fire.
                  evento.preventDefault()
                  setDestino(lugar)
                }}
                onDrop={(evento) => {
                  // Keeps the browser from handling the dropped data in its own way.
                  evento.preventDefault()
                  // Null when what is dropped did not start on one of these rows, such as text
                  // from elsewhere; then the order stays.
                  if (arrastrada !== null) mover(arrastrada, lugar)
                  soltar()
                }}
                onDragEnd={soltar}
                className={unirClases('flex items-center', oculta && 'opacity-65')}
              >
                <GripVertical
                  aria-hidden
                  className="ml-1.5 size-4 shrink-0 cursor-grab text-muted-foreground"
                />
                <button
                  type="button"
                  aria-expanded={estaAbierta}
                  onClick={() => setAbierta(estaAbierta ? null : id)}
                  className="flex min-h-12 min-w-0 flex-1 items-center gap-1.5 px-1.5 py-1.5 text-left text-sm"
                >
                  <ChevronDown
                    aria-hidden
                    className={unirClases(
                      'size-4 shrink-0 transition-transform',
                      !estaAbierta && '-rotate-90',
                    )}
                  />
                  <span className="min-w-0">
                    <span className="block truncate font-medium">{nombre}</span>
                    {textoDe(datos.titulo) && (
                      <span className="block truncate text-xs text-muted-foreground">
                        {textoDe(datos.titulo)}
                      </span>
                    )}
                  </span>
                </button>
                <BotonIcono
                  icono={ArrowUp}
                  etiqueta={`Subir ${nombre}`}
                  disabled={lugar === 0}
                  className="w-9"
                  onClick={() => mover(lugar, lugar - 1)}
                />
                <BotonIcono
                  icono={ArrowDown}
                  etiqueta={`Bajar ${nombre}`}
                  disabled={lugar === secciones.length - 1}
                  className="w-9"
                  onClick={() => mover(lugar, lugar + 1)}
                />
                <BotonIcono
                  icono={oculta ? EyeOff : Eye}
                  etiqueta={`${oculta ? 'Mostrar' : 'Ocultar'} ${nombre}`}
                  aria-pressed={oculta}
                  className="w-9"
                  onClick={() => cambiar(id, (una) => ({ ...una, visible: oculta }))}
                />
              </div>
              {estaAbierta && (
                <div className="border-t p-3">
                  <EditorContenidoSeccion
                    seccion={seccion}
                    fotos={fotos}
                    onCambiar={(nuevos) => cambiar(id, (una) => ({ ...una, datos: nuevos }))}
                    onRegenerar={(instrucciones) => onRegenerar(id, instrucciones)}
                    puedeRegenerar={puedeRegenerar}
                  />
                </div>
              )}
            </li>
          )
        })}
      </ol>
      {!puedeRegenerar && (
        <p className="text-sm text-muted-foreground">Ya usaste las regeneraciones de sección de este mes.</p>
      )}
    </div>
  )
}
