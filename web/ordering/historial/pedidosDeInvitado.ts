import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

/** An order that was made on this device without an account. */
export interface PedidoDeInvitado {
  readonly id: string
  /** Names the page on which it is followed. */
  readonly token: string
  readonly hecho: number
}

const CUANTOS = 5
/** As long as the device knows the guest's name. */
const VALE_MS = 90 * 86_400_000
const clave = () => claveAlmacenamiento('pedidos-de-invitado', true)

/** What a guest has ordered, as this device knows it: there is no account to look into. The newest first. */
export function pedidosDeInvitado(): readonly PedidoDeInvitado[] {
  const guardados = recordadoJson(clave())
  if (!Array.isArray(guardados)) return []
  return (guardados as PedidoDeInvitado[]).filter(({ hecho }) => Date.now() - hecho < VALE_MS)
}

/** Nothing else leads a guest back to his order once he has closed its page. */
export function recordarPedidoDeInvitado(id: string, token: string): void {
  const otros = pedidosDeInvitado().filter((otro) => otro.id !== id)
  recordar(clave(), JSON.stringify([{ id, token, hecho: Date.now() }, ...otros].slice(0, CUANTOS)))
}
