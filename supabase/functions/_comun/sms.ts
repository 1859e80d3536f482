import { randomUUID } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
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
  // The messages hold codes that are worth money.
  await mkdir(buzon, { recursive: true, mode: 0o700 })
  const archivo = `${new Date().toISOString().replaceAll(':', '-')}-${randomUUID().slice(0, 8)}.txt`
  await writeFile(join(buzon, archivo), `Para: ${para}\n\n${texto}\n`, { mode: 0o600 })
}
