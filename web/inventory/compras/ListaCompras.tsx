import { formatearCantidad, formatearCostoUnidad } from '@/core/cantidades/unidades.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { Compra } from '@/inventory/compras/Compra.ts'
import { Seccion } from '@/ui/Seccion.tsx'

export function ListaCompras({ compras }: { readonly compras: readonly Compra[] }) {
  return (
    <Seccion titulo="Entradas (compras)">
      {compras.length === 0 && <p className="text-sm text-muted-foreground">Aún no hay entradas.</p>}
      {compras.map(({ id, folio, fecha, factura, total, supplier, items }) => (
        <article key={id} className="grid gap-2 rounded-xl border bg-card p-4 text-sm tabular-nums">
          <div className="flex flex-wrap items-baseline justify-between gap-x-4">
            <h3 className="font-medium">
              {[`#${folio}`, fecha, supplier?.name ?? 'Sin proveedor', factura].filter(Boolean).join(' · ')}
            </h3>
            <p className="text-base font-bold">{formatearMoneda(total)}</p>
          </div>
          <ul className="text-muted-foreground">
            {items.map(({ id: item, cantidad, costo_unitario, ingredient: { name, unit } }) => (
              <li key={item}>
                {name}: {formatearCantidad(cantidad, unit)} a {formatearCostoUnidad(costo_unitario, unit)}
              </li>
            ))}
          </ul>
        </article>
      ))}
    </Seccion>
  )
}
