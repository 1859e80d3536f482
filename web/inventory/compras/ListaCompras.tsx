import { Trash2 } from 'lucide-react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearCantidad, formatearCostoUnidad } from '@/core/cantidades/unidades.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { Compra } from '@/inventory/compras/Compra.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

interface ListaComprasProps {
  readonly bodegaId: string | null
  readonly compras: readonly Compra[]
  readonly onCambio: () => unknown
}

export function ListaCompras({ bodegaId, compras, onCambio }: ListaComprasProps) {
  async function eliminar({ id, folio }: Compra): Promise<void> {
    const seguro = await confirmar({
      titulo: `¿Eliminar la entrada #${folio}?`,
      texto:
        'Lo que entró con ella sale de bodega, salvo lo que ya se contó después, y su costo deja de contar en el promedio. Si la registras otra vez, ponle la misma fecha.',
      accion: 'Eliminar',
      destructiva: true,
    })
    if (!seguro || !bodegaId) return
    const { error } = await rpcSeguro('bodega_eliminar_compra', { p_bodega: bodegaId, p_compra: id })
    // Without an answer too: it may be gone.
    onCambio()
    if (error) avisar.error(mensajeDeError(error))
    else avisar.exito('Entrada eliminada')
  }

  return (
    <Seccion titulo="Entradas (compras)">
      {compras.length === 0 && <p className="text-sm text-muted-foreground">Aún no hay entradas.</p>}
      {compras.map((compra) => (
        <article key={compra.id} className="grid gap-2 rounded-xl border bg-card p-4 text-sm tabular-nums">
          <div className="flex flex-wrap items-center justify-between gap-x-4">
            <h3 className="font-medium">
              {[`#${compra.folio}`, compra.fecha, compra.supplier?.name ?? 'Sin proveedor', compra.factura]
                .filter(Boolean)
                .join(' · ')}
            </h3>
            <p className="flex items-center gap-1 text-base font-bold">
              {formatearMoneda(compra.total)}
              <BotonIcono
                icono={Trash2}
                title="Eliminar"
                etiqueta={`Eliminar la entrada #${compra.folio}`}
                onClick={() => void eliminar(compra)}
                className="-my-2 -mr-2 text-muted-foreground"
              />
            </p>
          </div>
          <ul className="text-muted-foreground">
            {compra.items.map(({ id: item, cantidad, costo_unitario, ingredient: { name, unit } }) => (
              <li key={item}>
                {name}: {formatearCantidad(cantidad, unit)} a {formatearCostoUnidad(costo_unitario, unit)}
              </li>
            ))}
          </ul>
          {compra.notas && <p className="break-words whitespace-pre-line">{compra.notas}</p>}
        </article>
      ))}
    </Seccion>
  )
}
