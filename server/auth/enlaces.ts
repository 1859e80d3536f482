import { createHash, randomBytes } from 'node:crypto'
import type { Ejecutor } from '../database/base.ts'
import { type Cuenta, cambiarCuenta } from './cuentas.ts'
import { ErrorDeAuth } from './errores.ts'

const tiposDeEnlace = ['signup', 'invite', 'magiclink', 'recovery', 'email_change'] as const
export type TipoDeEnlace = (typeof tiposDeEnlace)[number]

export function esTipoDeEnlace(tipo: unknown): tipo is TipoDeEnlace {
  return tiposDeEnlace.some((conocido) => conocido === tipo)
}

/** Makes the token of a link that opens the account once, within the hour. Only its hash is kept. */
export async function crearEnlace(
  base: Ejecutor,
  cuenta: Cuenta,
  tipo: TipoDeEnlace,
  correoNuevo?: string,
): Promise<string> {
  const token = randomBytes(32).toString('base64url')
  await base.consultar(`delete from auth.one_time_tokens where created_at < now() - interval '1 hour'`)
  await base.consultar(
    'insert into auth.one_time_tokens (token_hash, user_id, token_type, new_email) values ($1, $2, $3, $4)',
    [huella(token), cuenta.id, tipo, correoNuevo ?? null],
  )
  return token
}

/**
 * Uses a link up. Who holds it has read the account's mail, so the address counts as proven.
 * The type `email` stands for every link that merely signs in, as the official client library has it.
 */
export async function usarEnlace(
  base: Ejecutor,
  token: string,
  tipo: string,
): Promise<{ cuenta: Cuenta; tipo: TipoDeEnlace }> {
  const aceptados = tipo === 'email' ? ['signup', 'invite', 'magiclink'] : [tipo]
  const [enlace] = await base.consultar<{
    user_id: string
    token_type: TipoDeEnlace
    new_email: string | null
    vigente: boolean
  }>(
    `delete from auth.one_time_tokens where token_hash = $1 and token_type = any($2::text[])
     returning user_id, token_type, new_email, created_at > now() - interval '1 hour' as vigente`,
    [huella(token), aceptados],
  )
  const cuenta =
    enlace?.vigente &&
    (await cambiarCuenta(base, enlace.user_id, { confirmada: true, email: enlace.new_email ?? undefined }))
  if (!cuenta) throw new ErrorDeAuth(403, 'otp_expired', 'Email link is invalid or has expired')
  return { cuenta, tipo: enlace.token_type }
}

function huella(token: string): string {
  return createHash('sha256').update(token).digest('base64url')
}
