import { randomUUID } from 'node:crypto'
import { dejarEnBuzon } from './buzon.ts'
import { Rechazo } from './servir.ts'

export interface Sms {
  /** Ten digits. */
  readonly para: string
  readonly texto: string
}

/** Puts the message into the outbox of the machine that serves the project; nobody carries it further yet. */
export async function enviarSms({ para, texto }: Sms): Promise<void> {
  const buzon = Deno.env.get('BUZON_SMS')
  if (!buzon) throw new Rechazo('El restaurante todavía no puede mandar SMS')
  const nombre = `${new Date().toISOString().replaceAll(':', '-')}-${randomUUID().slice(0, 8)}.txt`
  await dejarEnBuzon(buzon, nombre, `Para: ${para}\n\n${texto}\n`)
}
