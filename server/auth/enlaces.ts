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
  readonly cambio?: CambioDeCorreo
}

/** One of the two links of a new address: the account's old one is asked as well. */
export interface CambioDeCorreo {
  readonly correoNuevo: string
  readonly para: string
}

/** Makes the token of a link that opens the account once, within the hour. Only its hash is kept. */
export async function crearEnlace(
  base: Ejecutor,
  cuenta: Cuenta,
  { tipo, destino, cambio }: Enlace,
): Promise<string> {
  const token = randomBytes(32).toString('base64url')
  await base.consultar(`delete from auth.one_time_tokens where created_at < now() - interval '1 hour'`)
  await base.consultar(
    `insert into auth.one_time_tokens
       (token_hash, user_id, token_type, new_email, redirect_to, sent_to, other_agreed)
     values ($1, $2, $3, $4, $5, $6, $7)`,
    [
      huella(token),
      cuenta.id,
      tipo,
      cambio?.correoNuevo ?? null,
      destino.href,
      cambio?.para ?? null,
      !cuenta.email,
    ],
  )
  return token
}

/** How many links of this type still open the account. */
export async function contarEnlaces(base: Ejecutor, { id }: Cuenta, tipo: TipoDeEnlace): Promise<number> {
  const vivos = await base.consultar(
    `select from auth.one_time_tokens
     where user_id = $1 and token_type = $2 and created_at > now() - interval '1 hour'`,
    [id, tipo],
  )
  return vivos.length
}

interface EnlaceVisto {
  readonly destino: URL
  /** Whose mail it was sent to. */
  readonly correo: string
}

/** Where a link leads that still opens something. It stays as it is: mail scanners look at links, too. */
export async function verEnlace(
  base: Ejecutor,
  token: string,
  tipo: string,
): Promise<EnlaceVisto | undefined> {
  const [enlace] = await base.consultar<{ redirect_to: string; correo: string | null }>(
    `select t.redirect_to, coalesce(t.sent_to, u.email) as correo
     from auth.one_time_tokens t join auth.users u on u.id = t.user_id
     where t.token_hash = $1 and t.token_type = $2 and t.created_at > now() - interval '1 hour'`,
    [huella(token), tipo],
  )
  return enlace && { destino: new URL(enlace.redirect_to), correo: enlace.correo ?? '' }
}

interface EnlaceUsado {
  readonly cuenta: Cuenta
  readonly tipo: TipoDeEnlace
  /** The account stays as it is until the other link is opened as well. */
  readonly aMedias: boolean
}

/**
 * Uses a link up. Who holds it has read the account's mail, so the address counts as proven.
 * The type `email` stands for every link that merely signs in, as the official client library has it.
 */
export async function usarEnlace(base: BaseDatos, token: string, pedido: string): Promise<EnlaceUsado> {
  const aceptados = pedido === 'email' ? ['signup', 'invite', 'magiclink'] : [pedido]
  return base.transaccion(async (tx) => {
    // The two links of a new address may be opened at once.
    await tx.consultar(
      `select from auth.users u join auth.one_time_tokens t on t.user_id = u.id where t.token_hash = $1 for update of u`,
      [huella(token)],
    )
    const [enlace] = await tx.consultar<FilaDeEnlace>(
      `delete from auth.one_time_tokens where token_hash = $1 and token_type = any($2::text[])
         and created_at > now() - interval '1 hour'
       returning *`,
      [huella(token), aceptados],
    )
    const aMedias = enlace?.new_email && !enlace.other_agreed ? await pedirAlOtro(tx, enlace) : false
    if (enlace?.new_email && !aMedias) await cambiarCuenta(tx, enlace.user_id, { email: enlace.new_email })
    const cuenta = enlace && (await confirmarCuenta(tx, enlace.user_id, enlace.token_type === 'signup'))
    if (!cuenta) throw caducado()
    return { cuenta, tipo: enlace.token_type, aMedias }
  })
}

interface FilaDeEnlace {
  readonly user_id: string
  readonly token_type: TipoDeEnlace
  readonly new_email: string | null
  readonly sent_to: string | null
  readonly other_agreed: boolean
}

/** Leaves the change to the link that the other address has got; one that has run out changes nothing any more. */
async function pedirAlOtro(tx: Ejecutor, { user_id, new_email, sent_to }: FilaDeEnlace): Promise<true> {
  const otros = await tx.consultar(
    `update auth.one_time_tokens set other_agreed = true
     where user_id = $1 and new_email = $2 and sent_to <> $3 and created_at > now() - interval '1 hour'
     returning token_hash`,
    [user_id, new_email, sent_to],
  )
  if (otros.length === 0) throw caducado()
  return true
}

export function caducado(): ErrorDeAuth {
  return new ErrorDeAuth(403, 'otp_expired', 'Email link is invalid or has expired')
}

function huella(token: string): string {
  return createHash('sha256').update(token).digest('base64url')
}
