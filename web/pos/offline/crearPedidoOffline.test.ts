// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { recordar } from '@/core/local/memoriaDeEquipo.ts'
import { crearPedidoOffline, ponerEnPapel } from '@/pos/offline/crearPedidoOffline.ts'
import type { Encolador } from '@/pos/offline/encolar.ts'
import { claveDeEstacion, comandaSinPapel, seImprimioAqui } from '@/printing/estacion/rondasDeEsteEquipo.ts'

/**
 * vi.mock is hoisted above the imports, so the mock it refers to has to be created in vi.hoisted,
 * or the factory would reach a variable not yet initialised.
 */
const { imprimir } = vi.hoisted(() => ({ imprimir: vi.fn(async () => ({ ok: true })) }))
vi.mock('@/printing/imprimirComanda.ts', () => ({ imprimirComanda: imprimir }))
// A destination other than null means that this device prints for itself, which makes
// `imprime_sucursal` false unless the station already has the round.
vi.mock('@/printing/destinoDeComandas.ts', () => ({ destinoDeComandas: () => 'EPSON' }))

afterEach(() => {
  imprimir.mockClear()
  localStorage.clear()
})

async function vender(opId?: string) {
  await almacenLocal().set('dispositivo:centro', { codigo: 'C1' })
  // This queue stores nothing and hands back type and payload, so a test can read from `op`
  // exactly what would have been queued.
  const encolar = async (tipo: string, payload: unknown) => ({ tipo, payload })
  return crearPedidoOffline(
    { encolar } as unknown as Encolador,
    {
      branchId: 'centro',
      tipo: 'para_llevar',
      items: [{ product_id: 'taco', quantity: 1, unit_price: 20, nombre: 'Taco' }],
      clave: 'pedido-1',
      ids: { orderId: 'o', batchId: 'ronda', lineas: ['l'] },
    },
    opId ? { op_id: opId } : {},
  )
}

test('the kitchen gets one ticket of a round, or learns that it may have two', async () => {
  // Without an `op_id` no earlier attempt exists, so the ticket must carry no warning.
  expect(await vender()).toMatchObject({ impreso: true, op: { payload: { imprime_sucursal: false } } })
  expect(imprimir).toHaveBeenLastCalledWith(expect.not.objectContaining({ nota: expect.anything() }))
  // The station of this till must not print it again once the order has arrived.
  expect(seImprimioAqui('ronda')).toBe(true)

  // An `op_id` in the origin tells of a first attempt on line, and that alone puts the warning on
  // the ticket.
  await vender('enviada antes')
  expect(imprimir).toHaveBeenLastCalledWith(
    expect.objectContaining({ nota: expect.stringContaining('repetida') }),
  )

  imprimir.mockClear()
  // The station's mark is the round's id, a colon and a name, here `ronda:parrilla`. With it the
  // sale counts as printed without going to the printer.
  recordar(claveDeEstacion('centro'), JSON.stringify({ hechas: ['ronda:parrilla'], empezadas: [] }))
  expect(await vender('enviada antes')).toMatchObject({
    impreso: true,
    op: { payload: { imprime_sucursal: true } },
  })
  expect(imprimir).not.toHaveBeenCalled()
})

test('a ticket that did not come out can be printed later', async () => {
  imprimir.mockResolvedValueOnce({ ok: false })
  expect(await vender()).toMatchObject({ impreso: false })
  // The failed ticket was kept because this device is the one to print it; a successful print then
  // has to leave nothing to retry.
  const comanda = comandaSinPapel('ronda')
  expect(comanda).toMatchObject({ items: [{ cantidad: 1, nombre: 'Taco' }] })
  if (comanda) await ponerEnPapel('ronda', comanda)
  expect(imprimir).toHaveBeenCalledTimes(2)
  expect(comandaSinPapel('ronda')).toBeNull()
})

test('a device without room left says so in words that the cashier reads', async () => {
  // The fake queue never touches the store, so this failure comes up before queuing, while the
  // order is still being prepared.
  const lleno = vi.spyOn(almacenLocal(), 'cambiar').mockRejectedValue(new Error('QuotaExceededError'))
  await expect(vender()).rejects.toThrow('quizá ya no tiene espacio')
  lleno.mockRestore()
})
