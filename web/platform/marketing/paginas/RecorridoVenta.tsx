/*
 * Draws a made-up sale as four tilted slips: till, kitchen, stock and reports. RecorridoVenta
 * writes the figures as plain text, Papel gives each slip its frame and Renglon sets out a line;
 * nothing is computed or fetched.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'

/** One order on its way through the restaurant, on four slips of paper: drawn, and never anybody's figures. */
export function RecorridoVenta({ className }: { readonly className?: string }) {
  // With the role of an image, the whole drawing is announced by its one label and the slips are
  // not read out line by line. The figures agree by hand: $200 in cash less $196 leaves the $4 of
  // change, so a new price means a new change too. The caller's classes are joined to the grid's
  // own, which lets the features page hide it on narrow screens.
  return (
    <div
      role="img"
      aria-label="Ejemplo de una venta que pasa de la caja a la cocina, al inventario y a los reportes"
      className={clsx('grid select-none grid-cols-2 gap-4 text-noche', className)}
    >
      <Papel titulo="Caja" nota="Mesa 7" className="-rotate-3 bg-white">
        <Renglon izquierda="2 × Tacos al pastor" derecha="$196" />
        <Renglon izquierda="Efectivo" derecha="$200" />
        <Renglon izquierda="Cambio" derecha="$4" />
      </Papel>
      <Papel titulo="Cocina" nota="00:42" className="translate-y-9 rotate-2 bg-brasa">
        <Renglon izquierda="2 × Tacos al pastor" />
        <Renglon izquierda="Sin cebolla" />
        <Renglon izquierda="Salsa aparte" />
      </Papel>
      <Papel titulo="Inventario" nota="Receta" className="rotate-1 bg-white">
        <Renglon izquierda="Tortilla" derecha="−6 pzas" />
        <Renglon izquierda="Carne al pastor" derecha="−240 g" />
        <Renglon izquierda="Piña" derecha="−60 g" />
      </Papel>
      <Papel titulo="Reportes" nota="Hoy" className="translate-y-9 -rotate-2 bg-white">
        <Renglon izquierda="Ventas" derecha="$8,420" />
        <Renglon izquierda="Ticket promedio" derecha="$214" />
        <Renglon izquierda="Más vendido" derecha="Al pastor" />
      </Papel>
    </div>
  )
}

interface PapelProps {
  readonly titulo: string
  readonly nota: string
  /**
   * Required, because the tilt and the paper's colour are given by each slip and Papel has no
   * default for them.
   */
  readonly className: string
  readonly children: ReactNode
}

function Papel({ titulo, nota, className, children }: PapelProps) {
  return (
    <div className={clsx('papel-cortado px-5 pt-5 pb-9', className)}>
      <p className="flex items-baseline justify-between gap-3">
        <strong className="font-display font-extrabold text-2xl">{titulo}</strong>
        <span className="text-sm tabular-nums">{nota}</span>
      </p>
      <div className="mt-3 space-y-2 border-current/25 border-t border-dashed pt-3 text-sm">{children}</div>
    </div>
  )
}

/**
 * Without `derecha` the bold element is still drawn, but empty, and the text keeps to the left;
 * the kitchen's lines use it so.
 */
function Renglon({ izquierda, derecha }: { readonly izquierda: string; readonly derecha?: string }) {
  return (
    <p className="flex justify-between gap-3 tabular-nums">
      <span>{izquierda}</span>
      <strong className="shrink-0">{derecha}</strong>
    </p>
  )
}
