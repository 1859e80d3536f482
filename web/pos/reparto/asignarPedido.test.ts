// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { asignarPedido } from '@/pos/reparto/asignarPedido.ts'

test('a delivery begins anew with another driver, and goes on when the same one is chosen again', async () => {
  const cambios: unknown[] = []
  let status = 'en_route'
  fingirBackend({
    delivery_assignments: ({ metodo, cuerpo }) => {
      if (metodo === 'PATCH') cambios.push(cuerpo)
      return { id: 'entrega', driver_id: 'kevin', status }
    },
  })
  await asignarPedido('pedido', 'kevin', 'centro')
  expect(cambios).toEqual([])
  await asignarPedido('pedido', 'luis', 'centro')
  expect(cambios).toEqual([{ driver_id: 'luis', status: 'assigned' }])
  status = 'delivered'
  await asignarPedido('pedido', 'kevin', 'centro')
  expect(cambios[1]).toEqual({ driver_id: 'kevin', status: 'assigned' })
})
