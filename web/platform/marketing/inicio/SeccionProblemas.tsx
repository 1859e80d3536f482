/*
 * Contrasts a restaurant's present troubles with what the platform offers, as two paper notes side
 * by side from `md` up. Both notes come from the same component and differ only in their lines,
 * mark and colours.
 */
import { clsx } from 'clsx'
import { Check, type LucideIcon, X } from 'lucide-react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'

/**
 * Read against the list below by position: the second line here, on commission, is answered by the
 * second there. Add, remove or reorder lines in both together.
 */
const HOY = [
  'Una app para la caja, otra para los pedidos y otra más para el reparto',
  'Hasta 30% de comisión en cada pedido de las apps de reparto',
  'Comandas de papel que se pierden entre la barra y la cocina',
  'Un inventario que se cuadra a mano, cuando se cuadra',
]
const CON_TAVRIX = [
  'Un solo sistema, conectado de la mesa al reporte',
  'Tu propia tienda en línea, sin comisión por pedido',
  'La cocina en pantalla, con el tiempo de cada estación',
  'Cada venta descuenta el inventario según tu receta',
]

/**
 * The second note is raised at `md` and up only, where the two stand side by side; stacked, it
 * would creep up towards the first.
 */
export function SeccionProblemas() {
  return (
    <section className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-32">
      <EncabezadoSeccion
        centro
        etiqueta="Por qué Tavrix"
        titulo="Deja de pelearte con cinco sistemas"
        texto="Tavrix junta todo lo que pasa en tu restaurante en un solo lugar."
      />
      <div className="mx-auto mt-14 grid max-w-5xl gap-6 md:grid-cols-2">
        <AparecerAlDesplazar>
          <Nota titulo="Hoy" lineas={HOY} marca={X} className="bg-niebla" colorMarca="text-premio" />
        </AparecerAlDesplazar>
        <AparecerAlDesplazar delay={120}>
          <Nota
            titulo="Con Tavrix"
            lineas={CON_TAVRIX}
            marca={Check}
            className="bg-noche text-white md:-translate-y-6"
            colorMarca="text-brasa"
          />
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}

interface NotaProps {
  readonly titulo: string
  readonly lineas: readonly string[]
  /**
   * The icon component, not an element, so that the note itself sets its size and stroke.
   */
  readonly marca: LucideIcon
  /**
   * Apart from `className`, which styles the whole slip, because the mark's colour differs from
   * that of the text.
   */
  readonly colorMarca: string
  readonly className: string
}

/** A list on a slip of paper, torn off at the foot like an order's. */
function Nota({ titulo, lineas, marca: Marca, colorMarca, className }: NotaProps) {
  // The dashed rules use `current`, so they take the note's text colour and show on the light slip
  // and the dark one alike, without a prop of their own.
  return (
    <div className={clsx('papel-cortado h-full px-7 pt-8 pb-14 sm:px-9', className)}>
      <h3 className="rotulo">{titulo}</h3>
      <ul className="mt-6 divide-y divide-dashed divide-current/25 border-current/25 border-t border-dashed">
        {lineas.map((linea) => (
          <li key={linea} className="flex gap-4 py-4.5 text-lg leading-snug">
            <Marca aria-hidden className={clsx('mt-0.5 size-5.5 shrink-0', colorMarca)} strokeWidth={3} />
            {linea}
          </li>
        ))}
      </ul>
    </div>
  )
}
