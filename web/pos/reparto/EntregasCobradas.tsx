/*
 * Lists the paid home deliveries of the current branch and lets each be given to another driver.
 * The branch's drivers are read first, and without one the orders are not queried. The query
 * narrows by branch, type, status and time of payment; what was delivered too long ago is then
 * dropped and the rest sorted. After an assignment the list is read again, so each card gets its
 * driver from the backend.
 */
import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { AsignarRepartidor } from '@/pos/reparto/AsignarRepartidor.tsx'
import { useRepartidores } from '@/pos/reparto/useRepartidores.ts'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

/** What was not brought by then, somebody brought without saying so. */
const HASTA_MS = 12 * 60 * 60_000

/** So long a driver may notice that he has completed another one than the one in his hands. */
const CORREGIBLE_MS = 30 * 60_000

/**
 * Deliveries that are paid and not yet at the door, or were said to be a moment ago. Many counters charge first, and any driver may break down. A restaurant
 * without drivers of its own sees none.
 */
export function EntregasCobradas() {
  const { currentBranchId } = useBranch()
  const { data: repartidores } = useRepartidores(currentBranchId)
  // Counts as stale at once, so a new mount reads again instead of trusting the cached list.
  const { data: entregas = [], refetch } = useQuery({
    queryKey: ['entregas cobradas', currentBranchId],
    queryFn: () => leerEntregasCobradas(currentBranchId ?? ''),
    enabled: currentBranchId !== null && Boolean(repartidores?.length),
    staleTime: 0,
  })
  // Covers loading and a failed first read as well, since the list is empty by default: the
  // section is then left out without a message.
  if (entregas.length === 0) return null
  return (
    <section className="mt-6 grid gap-3">
      <h3 className="font-semibold">Domicilios cobrados</h3>
      <ul className="grid gap-3 md:grid-cols-2">
        {entregas.map((pedido) => (
          <li key={pedido.id} className="grid content-between gap-3 rounded-xl border p-4 text-sm">
            <span className="grid gap-0.5">
              <span className="flex flex-wrap items-center gap-2 text-base font-semibold">
                {pedido.customer_name || tiposDePedido.delivery}
                <Insignia className="tabular-nums">Orden #{pedido.order_number}</Insignia>
                {pedido.delivery_assignments?.status === 'delivered' && (
                  <ChipEstado tono="exito">Entregado</ChipEstado>
                )}
              </span>
              {pedido.customer_phone && (
                <span className="tabular-nums">{formatearTelefono(pedido.customer_phone)}</span>
              )}
              <span className="line-clamp-2 text-muted-foreground">{pedido.customer_address}</span>
            </span>
            <AsignarRepartidor
              orderId={pedido.id}
              currentDriverId={pedido.driver_id}
              onDriverAssigned={() => void refetch()}
            />
          </li>
        ))}
      </ul>
    </section>
  )
}

/**
 * Measures both limits by the server's clock, so a wrong clock on the device does not hide or
 * revive deliveries. Orders come with the earliest payment first.
 */
async function leerEntregasCobradas(branchId: string) {
  const { data } = await clienteBackend
    .from('orders')
    .select(
      `id, order_number, customer_name, customer_phone, customer_address, driver_id,
      delivery_assignments (status, delivered_at)`,
    )
    .eq('branch_id', branchId)
    .eq('order_type', 'delivery')
    .eq('status', 'pagado')
    .gt('paid_at', new Date(ahoraServidor() - HASTA_MS).toISOString())
    .order('paid_at')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  // At 15:00, a delivery completed at 14:40 is still listed and one completed at 14:20 is not.
  // Those not delivered have the longer limit alone, here a payment after 03:00.
  const hace = ahoraServidor() - CORREGIBLE_MS
  // An order without an assignment counts as not delivered, so it stays in the list and can be
  // given to somebody.
  const entregado = ({ delivery_assignments: entrega }: (typeof data)[number]) =>
    entrega?.status === 'delivered'
  // Not delivered is 0 and delivered is 1, so the open ones come first. The sort is stable and
  // keeps the order of payment within both groups. It works on the array that filter made, not on
  // the response.
  return data
    .filter(
      (pedido) => !entregado(pedido) || Date.parse(pedido.delivery_assignments?.delivered_at ?? '') > hace,
    )
    .sort((uno, otro) => Number(entregado(uno)) - Number(entregado(otro)))
}
