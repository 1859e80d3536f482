import { expect, test } from 'vitest'
import { enviarOperacion } from '@/pos/cola/enviarOperacion.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import { apertura, cobro, pedido, retiro, ronda } from '@/pos/cola/pruebas/operaciones.ts'

test.each([apertura('c'), pedido('p', 'taco'), ronda('p', 'flan'), cobro(['p']), retiro('c')])(
  'a gateway that says yes to everything has not done it: $tipo',
  async (op) => {
    const rpc = async () => ({ data: { status: 'ok' }, error: null, status: 200 })
    expect(await enviarOperacion(op as never, rpc as unknown as LlamadorRpc)).toMatchObject({ tipo: 'red' })
  },
)

test('a charge that waited brings its customer, and stands when he is refused', async () => {
  const cliente = { id: 'r', telefono: null, nombre: null, acepta_promos: null, inscribir: true }
  const { payload } = cobro(['p'])
  const op = { tipo: 'cobrar', payload: { ...payload, clave: 'cobro-1', branch_id: 'centro', cliente } }
  const enviar = async (deLigar: object) => {
    const pedidas: string[] = []
    const rpc = async (funcion: string, argumentos: object) => {
      pedidas.push(funcion)
      if (funcion !== 'caja_ligar_cliente') return { data: { cobrado: 100 }, error: null, status: 200 }
      expect(argumentos).toMatchObject({
        p_order_ids: ['p'],
        p_customer: 'r',
        p_club: true,
        p_clave: 'cobro-1',
      })
      return { data: null, error: null, status: 200, ...deLigar }
    }
    return [await enviarOperacion(op as never, rpc as unknown as LlamadorRpc), pedidas.slice(1)]
  }
  expect(await enviar({ data: {} })).toEqual([{ tipo: 'ok' }, ['caja_ligar_cliente']])
  expect(await enviar({ error: { message: 'Failed to fetch' }, status: 0 })).toMatchObject([
    { tipo: 'red' },
    {},
  ])
  const refusal = { error: { code: 'P0001', message: 'Ese cliente ya no existe' }, status: 400 }
  expect(await enviar(refusal)).toEqual([{ tipo: 'ok' }, ['caja_ligar_cliente', 'registrar_conflicto_sync']])
})
