/*
 * Lists the cart lines with quantity, name, optional details and amount.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { CartLine } from '@/site/carrito/Carrito.ts'

/**
 * `price` is for one unit, so a line with price 85 and quantity 2 shows 170. Rows are keyed by
 * `lineId`, not by name, so the same dish can stand in two lines with different notes.
 */
export function ListaDePlatillos({ lineas }: { readonly lineas: readonly CartLine[] }) {
  return (
    <ul className="grid gap-2.5">
      {lineas.map(({ lineId, quantity, name, armado_texto, notes, price }) => (
        <li key={lineId} className="flex justify-between gap-4">
          <div className="min-w-0 wrap-anywhere">
            <p>
              {quantity}× {name}
            </p>
            {armado_texto && <p className="text-sm text-muted-foreground">{armado_texto}</p>}
            {notes && <p className="text-sm text-muted-foreground">{notes}</p>}
          </div>
          <span className="shrink-0 tabular-nums">{formatearMoneda(price * quantity)}</span>
        </li>
      ))}
    </ul>
  )
}
