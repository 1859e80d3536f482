// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { TransferenciaSinRespuesta, transferirMesa } from '@/pos/mesas/transferirMesa.ts'

test('an account moves to no table where guests have sat down meanwhile, and none that is gone has moved', async () => {
  let ocupada = 'b'
  const pedidas = fingirBackend({
    restaurant_tables: () => [{ id: 'a' }, { id: 'b' }, { id: 'c' }],
    // The open orders' tables; to the request that moves them, that nothing moved.
    orders: ({ url, metodo }) => {
      if (metodo === 'PATCH') expect(url.searchParams.get('table_id')).toBe('eq.a')
      return url.searchParams.get('select') === 'table_id' ? [{ table_id: ocupada }] : []
    },
  })
  const mover = () => transferirMesa({ branchId: 's', desde: 'a', hasta: 'b', pedidoId: 'p' })
  await expect(mover()).rejects.toThrow('La mesa destino ya tiene cuenta')
  expect(pedidas.filter((nombre) => nombre === 'orders')).toHaveLength(1)

  ocupada = 'c'
  await expect(mover()).rejects.toThrow('La mesa ya no tiene cuenta')
})

test('when only the answer got lost, the account itself tells whether it has moved', async () => {
  let mesa: string | null = 'b'
  fingirBackend({
    health: () => ({}),
    restaurant_tables: () => [{ id: 'a' }, { id: 'b' }],
    orders: ({ url, metodo }) => {
      const porPedido = url.searchParams.get('id') === 'eq.p'
      if (metodo === 'PATCH' || (porPedido && !mesa)) throw new TypeError('Failed to fetch')
      return porPedido ? { table_id: mesa } : []
    },
  })
  const mover = () => transferirMesa({ branchId: 's', desde: 'a', hasta: 'b', pedidoId: 'p' })
  await mover()
  mesa = 'a'
  await expect(mover()).rejects.toThrow('Failed to fetch')
  mesa = null
  await expect(mover()).rejects.toThrow(TransferenciaSinRespuesta)
})
