// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { asignarPedido, EntregaCambiada } from '@/pos/reparto/asignarPedido.ts'
import type { Entrega } from '@/pos/reparto/leerEntregaDePedido.ts'

// The fake backend answers two tables: writes to delivery_assignments are collected in cambios,
// and reads of orders hand back whatever hay holds. Each step assigns with a view of the delivery
// that does or does not agree with it.
test('a delivery begins anew with another driver where it is as it was seen, and goes on with the same one', async () => {
  const cambios: unknown[] = []
  // A write does not alter this row by itself; the test reassigns it to play what has happened on
  // the server.
  let hay: Entrega = { id: 'entrega', driver_id: 'kevin', status: 'en_route' }
  fingirBackend({
    delivery_assignments({ cuerpo, url }) {
      const pedida = ['driver_id', 'status'].map((campo) => url.searchParams.get(campo))
      // Stands in for the filters of the update: where driver or status differ from the row,
      // nothing is written and an empty list comes back, which makes asignarPedido read the order
      // again.
      if (`${pedida}` !== `eq.${hay.driver_id},eq.${hay.status}`) return []
      cambios.push(cuerpo)
      return [{ id: 'entrega' }]
    },
    orders: () => ({ status: 'pagado', delivery_assignments: hay }),
  })
  const asignar = (status: Entrega['status'], driverId: string) =>
    asignarPedido(
      { orderId: 'pedido', branchId: 'centro', vista: { id: 'entrega', driver_id: 'kevin', status } },
      driverId,
    )
  await asignar('en_route', 'kevin')
  expect(cambios).toEqual([])
  // He has set off since the cashier looked.
  await expect(asignar('assigned', 'luis')).rejects.toThrow(EntregaCambiada)
  await asignar('en_route', 'luis')
  expect(cambios).toEqual([{ driver_id: 'luis', status: 'assigned' }])
  // Only the answer got lost.
  hay = { ...hay, driver_id: 'luis', status: 'assigned' }
  // The filters look for kevin on his way and match no row, but the reading afterwards finds luis
  // assigned, so the call succeeds without a second write.
  await asignar('en_route', 'luis')
  hay = { id: 'entrega', driver_id: 'kevin', status: 'delivered' }
  await asignar('delivered', 'kevin')
  // Index 1 also shows that the repeated call for luis wrote nothing.
  expect(cambios[1]).toEqual({ driver_id: 'kevin', status: 'assigned' })
})
