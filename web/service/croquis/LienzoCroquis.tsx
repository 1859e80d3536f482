/*
 * Draws areas and tables on one plane and lets a pointer drag them or pull an area's corner. A
 * press on an area, its corner handle or a table stores a gesture in a ref; moves over the plane
 * turn the pointer into new coordinates, shown as a preview held in state; letting go clears both
 * and hands the result to the parent. The areas and tables received are not changed here, so a
 * drop lasts only if the parent passes the new values back as props. Choosing goes a separate way,
 * through the click of the same buttons.
 */
import { LayoutDashboard, Pencil, Settings2, Trash2 } from 'lucide-react'
import { type ComponentProps, type PointerEvent, useRef, useState } from 'react'
import { cuantos } from '@/core/texto/cuantos.ts'
import { colorDeMesa } from '@/service/croquis/colorDeMesa.ts'
import {
  type Medidas,
  moverArea,
  moverMesa,
  type Punto,
  redimensionarArea,
} from '@/service/croquis/geometria.ts'
import { EtiquetaZona } from '@/service/croquis/PuntoDeZona.tsx'
import type { Zona } from '@/service/croquis/Zona.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** A shorter way is no drag: a hand that only chooses something trembles, too. */
const TEMBLOR_PX = 4
/**
 * In pixels; the plane is this tall even when it is empty.
 */
const ALTO_MINIMO = 500
/**
 * In pixels, equal to the `size-12` a table is drawn with (3rem at a 16px root). Change the two
 * together, or the canvas measures its tables wrongly.
 */
const LADO_MESA = 48
const MARGEN = 10
/** The place of a table that was never placed. */
const SIN_LUGAR = 10

export type Elegido = { readonly tipo: 'area' | 'mesa'; readonly id: string }

/** What a drag has changed of an area or a table. */
export type CambioCroquis = Partial<Pick<Zona, 'position_x' | 'position_y' | 'width' | 'height'>>

/**
 * One press, from pointer down until it is let go. Everything but `cambio` is fixed at the start.
 */
interface Gesto {
  readonly tipo: 'mover' | 'redimensionar'
  readonly elegido: Elegido
  readonly inicio: Punto
  /**
   * The plane's size at the press, so that the limits stay put for the whole drag.
   */
  readonly lienzo: Medidas
  /**
   * Null until the pointer has gone beyond `TEMBLOR_PX`; still null at the end, there is nothing
   * to report.
   */
  cambio: CambioCroquis | null
}

interface LienzoCroquisProps {
  readonly areas: readonly Zona[]
  readonly mesas: readonly Mesa[]
  readonly elegido: Elegido | null
  readonly onElegir: (elegido: Elegido) => void
  /**
   * Called at the end of a real drag, not after a mere press. The change holds either a position
   * or a size.
   */
  readonly onSoltar: (elegido: Elegido, cambio: CambioCroquis) => void
  readonly onEditarArea: (area: Zona) => void
  readonly onEliminarArea: (area: Zona) => void
  readonly onEditarMesa: (mesa: Mesa) => void
}

/** The floor plan under the hand that arranges it. */
export function LienzoCroquis({
  areas,
  mesas,
  elegido,
  onElegir,
  onSoltar,
  onEditarArea,
  onEliminarArea,
  onEditarMesa,
}: LienzoCroquisProps) {
  const plano = useRef<HTMLDivElement>(null)
  // A ref and not state: the handlers need the latest gesture at once, and storing it has nothing
  // to redraw.
  const gesto = useRef<Gesto | null>(null)
  /** Where the thing in the hand is for now. */
  const [enMano, setEnMano] = useState<(Elegido & { readonly cambio: CambioCroquis }) | null>(null)

  // Lays the preview over the thing being dragged and returns the others as they are. It matches
  // by id alone, so an area and a table must not share one.
  const conCambio = <Cosa extends { readonly id: string }>(cosa: Cosa): Cosa =>
    enMano?.id === cosa.id ? { ...cosa, ...enMano.cambio } : cosa

  function tomar(tipo: Gesto['tipo'], cual: Elegido) {
    return (evento: PointerEvent<HTMLElement>) => {
      // Button 0 is the main mouse button and also what the touch of a finger or pen reports;
      // other buttons start no drag.
      if (!plano.current || evento.button !== 0) return
      evento.stopPropagation()
      const { scrollWidth: width, scrollHeight: height } = plano.current
      gesto.current = {
        tipo,
        elegido: cual,
        inicio: puntoDe(evento, plano.current),
        lienzo: { width, height },
        cambio: null,
      }
    }
  }

  function moverEnCroquis(evento: PointerEvent): void {
    const { current } = gesto
    if (!current || !plano.current) return
    const punto = puntoDe(evento, plano.current)
    const lejos = Math.hypot(punto.x - current.inicio.x, punto.y - current.inicio.y) > TEMBLOR_PX
    // Once there is a change the distance no longer counts, so a thing can be brought back close
    // to its start. Going 3 right and 2 down is about 3.6 and still a tremble; 3 and 3 is about
    // 4.2 and a drag.
    if (!current.cambio && !lejos) return
    current.cambio = calcular(current, punto)
    // The ref keeps the change for `soltar`, the state gets it drawn.
    setEnMano({ ...current.elegido, cambio: current.cambio })
  }

  function calcular({ tipo, elegido: cual, lienzo }: Gesto, punto: Punto): CambioCroquis {
    const area = areas.find(({ id }) => id === cual.id)
    // Measured from the area's corner in the props, which stays where it is. With the corner at
    // 50, 60 and the pointer at 300, 260 the area becomes 250 by 200.
    if (area && tipo === 'redimensionar') return redimensionarArea(area, punto)
    // An area is centred under the pointer and kept within the canvas; a table's id is not found
    // among the areas, so it takes the other branch.
    const { x, y } = area ? moverArea(area, punto, lienzo) : moverMesa(punto)
    return { position_x: x, position_y: y }
  }

  // Takes the gesture out of the ref before reporting it, so a pointer up followed by a pointer
  // leave reports one drop: the second call finds null.
  function soltar(): void {
    const { current } = gesto
    gesto.current = null
    setEnMano(null)
    if (current?.cambio) onSoltar(current.elegido, current.cambio)
  }

  // Tables without an area are not drawn on the plan and do not stretch it.
  const puestas = mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id !== null)
  // The canvas reaches around everything: what was placed on a wider screen has to be within reach on this one, too.
  const extremo = (minimo: number, orillas: readonly number[]) =>
    Math.max(minimo, ...orillas.map((orilla) => orilla + MARGEN))
  // The plane listens for moves and release, so a drag goes on when the pointer slips off the
  // thing itself. Leaving the plane or a cancelled pointer counts as a drop at the last place. The
  // plane is measured from the props and not from the preview, so its computed size does not
  // change during a drag: an area at 900 that is 200 wide asks for 1110.
  return (
    <div className="overflow-auto rounded-xl border-2 border-dashed bg-card">
      <div
        ref={plano}
        onPointerMove={moverEnCroquis}
        onPointerUp={soltar}
        onPointerLeave={soltar}
        onPointerCancel={soltar}
        className="relative overflow-hidden select-none"
        style={{
          minWidth: extremo(0, [
            ...areas.map(({ position_x, width }) => position_x + width),
            ...puestas.map(({ position_x }) => Number(position_x) + LADO_MESA),
          ]),
          height: extremo(ALTO_MINIMO, [
            ...areas.map(({ position_y, height }) => position_y + height),
            ...puestas.map(({ position_y }) => Number(position_y) + LADO_MESA),
          ]),
        }}
      >
        {areas.length === 0 && (
          <EstadoVacio
            icono={LayoutDashboard}
            titulo="No hay áreas creadas"
            texto="Crea tu primera área para comenzar"
          />
        )}
        {areas.map(conCambio).map((area) => {
          const cual = { tipo: 'area', id: area.id } as const
          // The button that drags fills the whole area. The label lets the pointer through to it,
          // while the two small buttons and the corner handle come later and lie on top, so a
          // press on them does not move the area.
          return (
            <div
              key={area.id}
              className={unirClases(
                'absolute cursor-grab touch-none border-2 active:cursor-grabbing',
                area.shape === 'circle' ? 'rounded-full' : 'rounded-xl',
                elegido?.id === area.id && 'ring-3 ring-foreground/70 ring-offset-2 ring-offset-card',
              )}
              style={{
                left: area.position_x,
                top: area.position_y,
                width: area.width,
                height: area.height,
                borderColor: area.color,
                backgroundColor: `color-mix(in oklab, ${area.color} 14%, transparent)`,
              }}
            >
              <button
                type="button"
                aria-label={`Área ${area.name}`}
                aria-pressed={elegido?.id === area.id}
                onPointerDown={tomar('mover', cual)}
                onClick={() => onElegir(cual)}
                className="absolute inset-0 touch-none rounded-[inherit] !cursor-grab"
              />
              <span className="pointer-events-none absolute top-2 left-2 flex max-w-[calc(100%-6rem)] items-center gap-1.5">
                <EtiquetaZona zona={area} />
                <span className="rounded-full bg-card px-2 py-0.5 text-xs whitespace-nowrap tabular-nums">
                  {cuantos(
                    mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id === area.id).length,
                    'mesa',
                  )}
                </span>
              </span>
              <span className="absolute top-1 right-1 flex">
                <BotonChico aria-label={`Editar el área ${area.name}`} onClick={() => onEditarArea(area)}>
                  <Settings2 aria-hidden />
                </BotonChico>
                <BotonChico aria-label={`Eliminar el área ${area.name}`} onClick={() => onEliminarArea(area)}>
                  <Trash2 aria-hidden />
                </BotonChico>
              </span>
              <span
                aria-hidden
                onPointerDown={tomar('redimensionar', cual)}
                className="absolute -right-1.5 -bottom-1.5 size-6 cursor-nwse-resize touch-none rounded-md border-2 border-card"
                style={{ backgroundColor: area.color }}
              />
            </div>
          )
        })}
        {puestas.map(conCambio).map((mesa) => {
          // Tables come after the areas, so they lie above them and can be grabbed inside one.
          const cual = { tipo: 'mesa', id: mesa.id } as const
          return (
            <div
              key={mesa.id}
              className="group absolute size-12"
              style={{ left: mesa.position_x || SIN_LUGAR, top: mesa.position_y || SIN_LUGAR }}
            >
              <button
                type="button"
                aria-label={`Mesa ${mesa.table_number}`}
                aria-pressed={elegido?.id === mesa.id}
                onPointerDown={tomar('mover', cual)}
                onClick={() => onElegir(cual)}
                className={unirClases(
                  'size-full touch-none rounded-lg font-semibold tabular-nums shadow-sm !cursor-grab active:!cursor-grabbing',
                  colorDeMesa[mesa.status],
                  elegido?.id === mesa.id && 'ring-3 ring-foreground/70 ring-offset-2 ring-offset-card',
                )}
              >
                {mesa.table_number}
              </button>
              <BotonIcono
                icono={Pencil}
                variant="outline"
                etiqueta={`Editar la mesa ${mesa.table_number}`}
                className="absolute -top-2.5 -right-2.5 size-6 rounded-full text-xs opacity-0 group-hover:opacity-100 focus-visible:opacity-100"
                onClick={() => onEditarMesa(mesa)}
              />
            </div>
          )
        })}
      </div>
    </div>
  )
}

/**
 * The props are spread last: a `className` passed in would replace the size set here, not add to
 * it.
 */
function BotonChico(props: ComponentProps<typeof Button>) {
  return <Button variant="ghost" size="icon" className="size-9 text-sm" {...props} />
}

/**
 * The pointer's place from the plane's upper left corner. The rectangle moves as the container
 * scrolls, so scrolling is already counted: with the plane's left edge at -80 and the pointer at
 * 200, x is 280.
 */
function puntoDe({ clientX, clientY }: PointerEvent, plano: HTMLElement): Punto {
  const { left, top } = plano.getBoundingClientRect()
  return { x: clientX - left, y: clientY - top }
}
