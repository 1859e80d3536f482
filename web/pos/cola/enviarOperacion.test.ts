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
