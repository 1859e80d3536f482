import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

export interface PedidoPagado {
  readonly order_id: string
  readonly public_token: string | null
  readonly amount: number
  /** Somebody of the restaurant tries its site: nobody has bought anything. */
  readonly prueba: boolean
}

interface Respuesta extends PedidoPagado {
  readonly sin_pedido?: boolean
}

const PREGUNTAS = 21
const PAUSA_MS = 2_000
/** Between the questions of whoever waits for longer than usual. */
const PAUSA_LARGA_MS = 10_000
/** On a line that answers nothing each question takes long. */
const LIMITE_MS = 90_000

/**
 * The order of a payment, which is made once the card service has confirmed it, however long that takes; 'sin_pedido' for a
 * payment of which no order will come. `alTardar` is told when it takes longer than usual. Null: the page was left.
 */
export async function buscarPagado(
  p: string,
  deInvitado: boolean,
  salida: AbortSignal,
  alTardar: () => void,
): Promise<PedidoPagado | 'sin_pedido' | null> {
  const preguntar = () =>
    deInvitado
      ? llamarApiPublica<Respuesta>('guest_checkout_status', { params: { p } })
      : llamarApiCliente<Respuesta>('checkout_status', { params: { p } })
  const hasta = performance.now() + LIMITE_MS
  let tarda = false
  for (let preguntas = 1; !salida.aborted; preguntas++) {
    // Whatever goes wrong with a question, the payment stands: the next one may be answered.
    const respuesta: Partial<Respuesta> = await preguntar().catch(() => ({}))
    const { order_id, public_token = null, amount = 0, prueba = false, sin_pedido } = respuesta
    if (order_id) return { order_id, public_token, amount, prueba }
    if (sin_pedido) return 'sin_pedido'
    if (!tarda && !salida.aborted && (preguntas >= PREGUNTAS || performance.now() > hasta)) {
      tarda = true
      alTardar()
    }
    await new Promise((seguir) => setTimeout(seguir, tarda ? PAUSA_LARGA_MS : PAUSA_MS))
  }
  return null
}
