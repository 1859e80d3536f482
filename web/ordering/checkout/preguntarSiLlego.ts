import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

interface Respuesta {
  /** Null: it has not. */
  readonly order_id: string | null
  readonly public_token: string
}

/** Whether the order that was sent under this key has arrived, for a device that has heard no answer. */
export const preguntarSiLlego = (solicitud_key: string): Promise<Partial<Respuesta>> =>
  llamarApiPublica('pedido_que_llego', { method: 'POST', body: { solicitud_key } })
