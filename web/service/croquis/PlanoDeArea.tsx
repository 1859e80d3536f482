/*
 * Shows one area with its tables at a chosen zoom, inside a box that scrolls. The limits of the
 * plan come from the area and its tables, and the drawing is shifted and scaled to fit them; the
 * counts and each table's state come from the open orders. Zoom belongs to the parent: the buttons
 * only ask for a new value, and the plan changes when it comes back as a prop. Choosing a table,
 * ordering takeaway and going back are likewise passed up.
 */
import { ArrowLeft, Minus, Plus } from 'lucide-react'
import { useRef } from 'react'
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { BotonParaLlevar } from '@/service/croquis/BotonParaLlevar.tsx'
import { colorDeMesa } from '@/service/croquis/colorDeMesa.ts'
import { limitesDeArea } from '@/service/croquis/geometria.ts'
import { MesaEnPlano } from '@/service/croquis/MesaEnPlano.tsx'
import { conteoDeArea, estadoEnPlano } from '@/service/croquis/mesaOcupada.ts'
import { EtiquetaZona, PuntoDeZona } from '@/service/croquis/PuntoDeZona.tsx'
import type { Zona } from '@/service/croquis/Zona.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useDesdeArriba } from '@/ui/useDesdeArriba.ts'

/**
 * A quarter is exact in binary, so the steps land precisely on the ends 0.5 and 2, where the
 * buttons are disabled: from 1, two taps on the minus give 0.5.
 */
const PASO_ZOOM = 0.25

interface PlanoDeAreaProps {
  /** The area; undefined when somebody deletes it meanwhile. */
  readonly zona: Zona | undefined
  /**
   * The tables of this area alone. All of them are drawn and counted, while `limitesDeArea`
   * measures just those with the area's id, so a foreign one could lie outside the plan.
   */
  readonly mesas: readonly Mesa[]
  readonly activeOrders: readonly PedidoAbierto[]
  readonly mesaLista: (id: string) => boolean
  readonly onSelectTable: (mesa: Mesa) => void
  readonly onTakeaway: () => void
  /**
   * A factor, not a percentage: 1 shows the plan's units as pixels, and 1.25 is displayed as 125%.
   */
  readonly zoom: number
  readonly onZoom: (zoom: number) => void
  readonly onVolver: () => void
}

/** The plan of one area, to order from. */
export function PlanoDeArea({
  zona,
  mesas,
  activeOrders,
  mesaLista,
  zoom,
  onZoom,
  onVolver,
  onSelectTable,
  onTakeaway,
}: PlanoDeAreaProps) {
  const titulo = useRef<HTMLHeadingElement>(null)
  useDesdeArriba(titulo)
  // Without an area these are fixed limits of 400 by 300, so the page still draws. A table without
  // a position counts as standing at 0, just as it is drawn below.
  const { minX, minY, maxX, maxY } = limitesDeArea(zona, mesas)
  const { libres, ocupadas } = conteoDeArea(mesas, activeOrders)
  // A CSS transform takes up no space in the layout, so the outer box gets the scaled size itself;
  // without it the scrolling would not match the drawing. Limits from -20 to 680 at zoom 1.5 make
  // it 1050 wide. The inner box is shifted first and scaled afterwards: with a `minX` of -20 and
  // zoom 2, something at 50 appears at 140. Dividing or multiplying the shift by the zoom as well
  // would displace the plan.
  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <BotonIcono icono={ArrowLeft} etiqueta="Volver a las áreas" className="-ml-2" onClick={onVolver} />
        <PuntoDeZona zona={zona} />
        <h2 ref={titulo} className="text-lg font-semibold">
          {zona?.name}
        </h2>
        <p className="text-sm text-muted-foreground tabular-nums">
          {cuantos(libres, 'libre')} · {cuantos(ocupadas, 'ocupada')}
        </p>
        <div className="ml-auto flex items-center">
          <BotonIcono
            icono={Minus}
            etiqueta="Alejar"
            disabled={zoom <= 0.5}
            onClick={() => onZoom(Math.max(0.5, zoom - PASO_ZOOM))}
          />
          <output className="w-12 text-center text-sm tabular-nums">{Math.round(zoom * 100)}%</output>
          <BotonIcono
            icono={Plus}
            etiqueta="Acercar"
            disabled={zoom >= 2}
            onClick={() => onZoom(Math.min(2, zoom + PASO_ZOOM))}
          />
        </div>
      </div>
      <p className="flex flex-wrap gap-x-4 gap-y-1 text-sm text-muted-foreground">
        {(['libre', 'ocupada', 'lista'] as const).map((estado) => (
          <span key={estado} className="flex items-center gap-1.5">
            <span aria-hidden className={unirClases('size-3 rounded', colorDeMesa[estado])} />
            {estado === 'lista' && '✓ '}
            {estadosDeMesa[estado].etiqueta}
          </span>
        ))}
      </p>
      <div
        ref={mostrarQueSigue}
        className="relative h-[max(400px,calc(100dvh-300px))] overflow-auto rounded-xl border bg-card"
      >
        {mesas.length === 0 && (
          <p className="absolute inset-0 grid place-items-center text-muted-foreground">
            No hay mesas en esta área
          </p>
        )}
        <div
          ref={unaParada}
          className="relative"
          style={{ width: (maxX - minX) * zoom, height: (maxY - minY) * zoom }}
        >
          <div
            className="absolute origin-top-left"
            style={{ transform: `scale(${zoom}) translate(${-minX}px, ${-minY}px)` }}
          >
            {zona && (
              <div
                className={unirClases(
                  'absolute border-[3px]',
                  zona.shape === 'circle' ? 'rounded-full' : 'rounded-xl',
                )}
                style={{
                  left: zona.position_x,
                  top: zona.position_y,
                  width: zona.width,
                  height: zona.height,
                  borderColor: zona.color,
                  backgroundColor: `color-mix(in oklab, ${zona.color} 12%, transparent)`,
                }}
              >
                <EtiquetaZona zona={zona} className="absolute top-2 left-2" />
              </div>
            )}
            {mesas.map((mesa) => (
              <MesaEnPlano
                key={mesa.id}
                mesa={mesa}
                estado={estadoEnPlano(mesa, activeOrders, mesaLista)}
                onElegir={() => onSelectTable(mesa)}
                className="absolute"
                style={{ left: mesa.position_x ?? 0, top: mesa.position_y ?? 0 }}
              />
            ))}
          </div>
        </div>
      </div>
      <BotonParaLlevar onClick={onTakeaway} />
    </div>
  )
}
