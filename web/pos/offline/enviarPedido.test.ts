// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { marcarEnLinea, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { recordar } from '@/core/local/memoriaDeEquipo.ts'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import { comandaPorImprimir, imprimirDespues } from '@/pos/offline/comandaSinInternet.ts'
import { enviarPedido } from '@/pos/offline/enviarPedido.ts'
import { claveDeEstacion, seImprimioAqui } from '@/printing/estacion/rondasDeEsteEquipo.ts'

/**
 * The printer and its destination are replaced, while the queue, the store and the record of
 * printed rounds are the real ones, so these tests follow a sale through all of them.
 */
const { imprimir } = vi.hoisted(() => ({ imprimir: vi.fn(async () => ({ ok: true })) }))
vi.mock('@/printing/imprimirComanda.ts', () => ({ imprimirComanda: imprimir }))
vi.mock('@/printing/destinoDeComandas.ts', () => ({ destinoDeComandas: () => 'EPSON' }))

let gestor: GestorSincronizacion

beforeEach(async () => {
  guardarSesion(sesionDe('ana'))
  fingirBackend({})
  gestor = new GestorSincronizacion('ana', 'centro')
  // Registers the device for the branch, without which a sale offline is refused.
  await almacenLocal().set('dispositivo:centro', { codigo: 'C1' })
})
// The marks of printed rounds and the queued operations outlive a test, so both stores are
// emptied. `mockClear` forgets the calls but keeps the printer's default answer of success.
afterEach(async () => {
  gestor.cerrar()
  imprimir.mockClear()
  localStorage.clear()
  for (const clave of await almacenLocal().llaves()) await almacenLocal().del(clave)
})

/**
 * Reads the queue at the moment of the call, so it also works while a sale is still waiting for
 * the printer.
 */
const ultimo = () => gestor.cola.ops.at(-1)?.payload as PedidoEnCola

/** Sells without network; `creeEnLinea` while the till has not noticed. */
async function vender(creeEnLinea = false) {
  if (creeEnLinea) marcarEnLinea()
  else marcarSinConexion()
  const taco = { product_id: 'taco', quantity: 2, unit_price: 20, nombre: 'Taco' }
  const enviado = await enviarPedido(
    { tipo: 'para_llevar', items: [taco], clave: 'pedido-1' },
    { branchId: 'centro', gestor, usuario: null },
  )
  // Both objects have a `tipo`, and the result's wins because it is spread last: the tests see
  // 'guardado', not 'para_llevar'.
  return { ...ultimo(), ...enviado }
}

test('the kitchen gets one ticket of a round, or learns that it may have two', async () => {
  const { batch_id, ...vendido } = await vender()
  expect(vendido).toMatchObject({ tipo: 'guardado', impreso: true, imprime_sucursal: false })
  expect(imprimir).toHaveBeenLastCalledWith(expect.not.objectContaining({ nota: expect.anything() }))
  // The station of this till must not print it again once the order has arrived.
  expect(seImprimioAqui(batch_id)).toBe(true)

  // The till tries on line first, and that attempt may have reached the backend before the order
  // was queued, hence the warning.
  await vender(true)
  expect(imprimir).toHaveBeenLastCalledWith(
    expect.objectContaining({ nota: expect.stringContaining('repetida') }),
  )

  imprimir.mockClear()
  // The order had arrived, and the station was faster than the answer.
  fingirBackend({
    crear_pedido_local: ({ cuerpo }) => {
      // The round's id is made during the sale, so the request is the first place where the test
      // can learn it.
      const { p_batch_id } = cuerpo as { p_batch_id: string }
      recordar(
        claveDeEstacion('centro'),
        JSON.stringify({ hechas: [`${p_batch_id}:parrilla`], empezadas: [] }),
      )
      // Stands for an answer lost on the way: the mark is already set, but the till sees only a
      // network error and falls back to the queue.
      throw new TypeError('Failed to fetch')
    },
  })
  expect(await vender(true)).toMatchObject({ impreso: true, imprime_sucursal: true })
  // `impreso` is true here because the station has the round, not because this device printed it.
  expect(imprimir).not.toHaveBeenCalled()
})

test('a ticket that did not come out can be printed later, without what was voided since', async () => {
  imprimir.mockResolvedValueOnce({ ok: false })
  expect(await vender()).toMatchObject({ impreso: false })
  const pedido = ultimo()
  const anular = (cantidad: number, estado: string) =>
    ({ tipo: 'cancelar_item', estado, payload: { item_id: pedido.items[0]?.id, cantidad } }) as OperacionCola
  // Of 2 tacos the pending cancellation takes 1 and the rejected one takes none, so 1 is left.
  const pendiente = comandaPorImprimir(pedido, [anular(1, 'pendiente'), anular(1, 'rechazado')])
  expect(pendiente).toMatchObject({ comanda: { items: [{ cantidad: 1, nombre: 'Taco' }] }, quizas: false })
  // The printer reported the failure, so it is known that no paper came out and no warning is due.
  expect(pendiente?.comanda).not.toHaveProperty('nota')
  // Cancelling both leaves 2 - 2 = 0, the line is dropped, and a ticket without lines is not
  // printed.
  expect(comandaPorImprimir(pedido, [anular(2, 'pendiente')])).toBeNull()
  if (pendiente) await imprimirDespues(pedido, pendiente)
  expect(imprimir).toHaveBeenCalledTimes(2)
  // The second print marked the round, so it is no longer pending even with no cancellations
  // given.
  expect(comandaPorImprimir(pedido, [])).toBeNull()
})

test.each([true, false])(
  'the branch prints what takes half a minute here while the line comes back only if it fails (%s)',
  async (ok) => {
    // Keeps the print job open until the test settles it, so that the upload can overtake it.
    const salida = Promise.withResolvers<{ ok: boolean }>()
    imprimir.mockImplementationOnce(() => salida.promise)
    const pedidas = fingirBackend({
      reclamar_comanda: () => false,
      crear_pedido_local: () => ({ order_id: 'suyo', total: 20 }),
    })
    // Not awaited, because the sale waits for its ticket and would never end before `salida` is
    // resolved.
    const venta = vender()
    await vi.waitFor(() => expect(imprimir).toHaveBeenCalled())
    marcarEnLinea()
    // A second lasts a millisecond.
    const limite = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
      const control = new AbortController()
      // Limits are shortened a thousandfold: one of 30000 ms aborts after 30 ms, which the pause
      // further down allows for.
      setTimeout(() => control.abort(), ms / 1000)
      return control.signal
    })
    const subida = gestor.sincronizar()
    // The upload has to be under way before the pause starts, or the wait would not test a round
    // that is being sent and printed at once.
    await vi.waitFor(() => expect(gestor.cola.ops.at(-1)?.estado).toBe('enviando'))
    await new Promise((seguir) => setTimeout(seguir, 30))
    limite.mockRestore()
    salida.resolve({ ok })
    await Promise.all([venta, subida])
    // `reclamar_comanda` is called when the ticket came out here and not when it failed, so a
    // failed ticket stays unclaimed.
    expect(pedidas.includes('reclamar_comanda')).toBe(ok)
  },
)

test('a ticket that is at the printer when the power fails comes out once more, marked', async () => {
  // This promise never settles, as when the device stops in the middle of a job; the sale
  // therefore never returns and is not awaited.
  imprimir.mockImplementationOnce(() => new Promise(() => {}))
  void vender()
  await vi.waitFor(() => expect(imprimir).toHaveBeenCalled())
  // The queue may bring the round while it is being printed, and the branch's station must not print it as well.
  expect(comandaPorImprimir(ultimo(), [])).toBeNull()

  // Of the last seconds a device keeps what its queue holds, and nothing else.
  localStorage.clear()
  guardarSesion(sesionDe('ana'))
  // Makes the next import evaluate its modules anew, with none of the state they held in memory,
  // as a reloaded page would. The functions imported at the top still belong to the old page.
  vi.resetModules()
  const otraPagina = await import('@/pos/offline/comandaSinInternet.ts')
  // The new page finds no record of how the print job ended, so the ticket is offered again with
  // the note that it may be out already.
  expect(otraPagina.comandaPorImprimir(ultimo(), [])).toMatchObject({
    comanda: { items: [{ nombre: 'Taco' }], nota: expect.stringContaining('repetida') },
  })
  const { llamar } = await import('@/pos/cola/llamadas.ts')
  const rpc = vi.fn(async () => ({ data: { order_id: 'suyo' }, error: null, status: 200 }))
  const op = gestor.cola.ops.at(-1)
  if (op) await llamar(op, op.op_id, { rpc: rpc as never, enVivo: false })
  // The order is the one and only call: this page makes no claim to the ticket, since it cannot
  // tell whether it was printed.
  expect(rpc.mock.calls.map(([funcion]: unknown[]) => funcion)).toEqual(['crear_pedido_local'])
})

test('a device without room left sells on line, and says so where it cannot', async () => {
  // Every change to the store now fails as on a full device. On line the sale still goes through,
  // while offline it must reject, because an order that cannot be kept would be lost.
  const lleno = vi.spyOn(almacenLocal(), 'cambiar').mockRejectedValue(new Error('QuotaExceededError'))
  fingirBackend({ crear_pedido_local: () => ({ order_id: 'suyo', total: 20 }) })
  expect(await vender(true)).toMatchObject({ tipo: 'creado', orderId: 'suyo' })
  await expect(vender()).rejects.toThrow('quizá ya no tiene espacio')
  lleno.mockRestore()
})
