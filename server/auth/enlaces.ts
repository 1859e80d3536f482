import { createHash, randomBytes } from 'node:crypto'
import type { BaseDatos, Ejecutor } from '../database/base.ts'
import { type Cuenta, cambiarCuenta, confirmarCuenta } from './cuentas.ts'
import { ErrorDeAuth } from './errores.ts'

const tiposDeEnlace = ['signup', 'invite', 'magiclink', 'recovery', 'email_change'] as const
export type TipoDeEnlace = (typeof tiposDeEnlace)[number]

export function esTipoDeEnlace(tipo: unknown): tipo is TipoDeEnlace {
  return tiposDeEnlace.some((conocido) => conocido === tipo)
}

interface Enlace {
  readonly tipo: TipoDeEnlace
  /**
   * Where the link leads once it has opened the account. Kept with the token, so that nobody can change it in the link.
   */
  readonly destino: URL
  readonly correoNuevo?: string
}

/** Makes the token of a link that opens the account once, within the hour. Only its hash is kept. */
export async function crearEnlace(
  base: Ejecutor,
  cuenta: Cuenta,
  { tipo, destino, correoNuevo }: Enlace,
): Promise<string> {
  const token = randomBytes(32).toString('base64url')
  await base.consultar(`delete from auth.one_time_tokens where created_at < now() - interval '1 hour'`)
  await base.consultar(
    `insert into auth.one_time_tokens (token_hash, user_id, token_type, new_email, redirect_to)
     values ($1, $2, $3, $4, $5)`,
    [huella(token), cuenta.id, tipo, correoNuevo ?? null, destino.href],
  )
  return token
}

/**
 * Uses a link up. Who holds it has read the account's mail, so the address counts as proven.
 * The type `email` stands for every link that merely signs in, as the official client library has it.
 */
export async function usarEnlace(
  base: BaseDatos,
  token: string,
  pedido: string,
): Promise<{ cuenta: Cuenta; tipo: TipoDeEnlace; destino: URL }> {
  const aceptados = pedido === 'email' ? ['signup', 'invite', 'magiclink'] : [pedido]
  return base.transaccion(async (tx) => {
    const [enlace] = await tx.consultar<{
      user_id: string
      token_type: TipoDeEnlace
      new_email: string | null
      redirect_to: string
    }>(
      `delete from auth.one_time_tokens where token_hash = $1 and token_type = any($2::text[])
         and created_at > now() - interval '1 hour'
       returning user_id, token_type, new_email, redirect_to`,
      [huella(token), aceptados],
    )
    if (enlace?.new_email) await cambiarCuenta(tx, enlace.user_id, { email: enlace.new_email })
    const cuenta = enlace && (await confirmarCuenta(tx, enlace.user_id, enlace.token_type === 'signup'))
    if (!cuenta) throw new ErrorDeAuth(403, 'otp_expired', 'Email link is invalid or has expired')
    return { cuenta, tipo: enlace.token_type, destino: new URL(enlace.redirect_to) }
  })
}

function huella(token: string): string {
  return createHash('sha256').update(token).digest('base64url')
}
