/*
 * Picks out the ingredients that estaBajo calls low and shows their number in a banner that
 * unfolds into names and stocks. The low ones are worked out anew on each render, so a new list
 * changes the banner at once; with none low, hueco is returned in its place.
 */
import { ChevronDown, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { formatearCantidad } from '@/core/cantidades/unidades.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { estaBajo, type IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { Insignia } from '@/ui/Insignia.tsx'

/** What is running out in the branch. */
export function BandaStockBajo({
  ingredientes,
}: {
  /** Undefined while they are read. */
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
}) {
  const [abierta, setAbierta] = useState(false)
  // A stock equal to its minimum counts as low; one without a minimum does not, even at zero.
  const bajos = ingredientes?.filter(estaBajo) ?? []
  // The second argument has three states: undefined while the list is read, then true or false for
  // whether the banner shows.
  const { hueco, medir } = useLugarGuardado('stock-bajo', ingredientes && bajos.length > 0)
  if (bajos.length === 0) return hueco
  // The ref is passed only while the banner is folded, so the taller unfolded section is not
  // handed to medir.
  return (
    <section ref={abierta ? undefined : medir} className="rounded-xl border border-warning/40 bg-warning/10">
      <button
        type="button"
        aria-expanded={abierta}
        onClick={() => setAbierta(!abierta)}
        className="group flex min-h-11 w-full items-center gap-2 rounded-xl px-4 text-left text-sm font-medium"
      >
        <TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />
        <span className="flex-1">
          {bajos.length === 1
            ? '1 ingrediente con stock bajo'
            : `${bajos.length} ingredientes con stock bajo`}
        </span>
        <ChevronDown
          aria-hidden
          className="size-4 text-muted-foreground transition-transform group-aria-expanded:rotate-180"
        />
      </button>
      {abierta && (
        <ul className="flex flex-wrap gap-2 px-4 pb-4">
          {bajos.map(({ id, name, current_stock, unit }) => (
            <li key={id}>
              <Insignia className="bg-card tabular-nums">
                {name}: {formatearCantidad(current_stock, unit)}
              </Insignia>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}
