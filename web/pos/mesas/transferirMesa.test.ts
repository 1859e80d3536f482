// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { OtraCuenta, TransferenciaSinRespuesta, transferirMesa } from '@/pos/mesas/transferirMesa.ts'

test('an account moves to no table where guests have sat down meanwhile, and the next guests stay at theirs', async () => {
  let ocupada = 'b'
  let abierto = 'de otros'
  const movidos: string[][] = []
  const pedidas = fingirBackend({
    restaurant_tables: () => [{ id: 'a' }, { id: 'b' }, { id: 'c' }],
    orders({ url, metodo }) {
      if (url.searchParams.get('id') === 'eq.p') return { table_id: 'a' }
      if (url.searchParams.get('select') === 'table_id') return [{ table_id: ocupada }]
      if (metodo === 'PATCH') movidos.push(url.searchParams.getAll('id'), url.searchParams.getAll('table_id'))
      return [{ id: abierto }, { id: 'su café' }]
    },
  })
  const mover = () => transferirMesa({ branchId: 's', desde: 'a', hasta: 'b', pedidos: ['p'] })
  await expect(mover()).rejects.toThrow('La mesa destino ya tiene cuenta')
  expect(pedidas.filter((nombre) => nombre === 'orders')).toHaveLength(2)

  ocupada = 'c'
  await expect(mover()).rejects.toThrow(OtraCuenta)
  expect(movidos).toEqual([])
  abierto = 'p'
  await mover()
  expect(movidos).toEqual([['in.(p,su café)'], ['eq.a']])
})

test('when only the answer got lost, the account itself tells whether it has moved', async () => {
  let mesa: string | null = 'b'
  let repetida = false
  fingirBackend({
    health: () => ({}),
    restaurant_tables: () => [{ id: 'a' }, { id: 'b' }],
    orders: ({ url, metodo }) => {
      const porPedido = url.searchParams.get('id') === 'eq.p'
      // The browser has sent it again by itself, and the account was no longer where it came from.
      if (metodo === 'PATCH' && repetida) return []
      if (metodo === 'PATCH' || (porPedido && !mesa)) throw new TypeError('Failed to fetch')
      return porPedido ? { table_id: mesa } : url.searchParams.get('select') === 'id' ? [{ id: 'p' }] : []
    },
  })
  const mover = () => transferirMesa({ branchId: 's', desde: 'a', hasta: 'b', pedidos: ['p'] })
  await mover()
  repetida = true
  await mover()
  repetida = false
  mesa = 'a'
  await expect(mover()).rejects.toThrow('Failed to fetch')
  mesa = null
  await expect(mover()).rejects.toThrow(TransferenciaSinRespuesta)
})
