import type { Ejecutor } from '../database/base.ts'
import { ErrorDeBase } from '../database/errores.ts'
import { ErrorDeAuth } from './errores.ts'

/** A row of `auth.users`. */
export interface Cuenta {
  readonly id: string
  readonly email: string | null
  readonly phone: string | null
  readonly encrypted_password: string | null
  readonly raw_user_meta_data: Readonly<Record<string, unknown>>
  readonly raw_app_meta_data: Readonly<Record<string, unknown>>
  readonly email_confirmed_at: Date | null
  readonly last_sign_in_at: Date | null
  readonly banned_until: Date | null
  readonly created_at: Date
  readonly updated_at: Date
}

interface NuevaCuenta {
  readonly id?: string
  readonly email: string
  /** The password as `cifrarContrasena` gives it; without one the account is entered by links alone. */
  readonly cifrada?: string
  readonly telefono?: string
  /** The person's own data, which the person may change. */
  readonly metadatos?: Readonly<Record<string, unknown>>
  /** Data about rights: only the server changes it. */
  readonly metadatosDeAplicacion?: Readonly<Record<string, unknown>>
  /** Whether the e-mail address counts as proven; until then nobody signs in with the password. */
  readonly confirmada: boolean
  readonly bloqueadaHasta?: Date | null
}

interface CambiosDeCuenta {
  readonly email?: string
  /** The password as `cifrarContrasena` gives it. */
  readonly cifrada?: string
  readonly telefono?: string
  /** Merged into what is there; a null removes its key. */
  readonly metadatos?: Readonly<Record<string, unknown>>
  readonly metadatosDeAplicacion?: Readonly<Record<string, unknown>>
  readonly confirmada?: boolean
  /** Until when the account is shut out; null lets it in again. */
  readonly bloqueadaHasta?: Date | null
  /** The session that goes on when a new password ends all others. */
  readonly sesionPropia?: string
}

const formaDeCorreo = /^[^\s@<>()[\]\\,;:"]+@[^\s@<>()[\]\\,;:"]+\.[^\s@<>()[\]\\,;:".]+$/

export function exigirCorreo(escrito: string | undefined): string {
  const correo = normalizarCorreo(escrito ?? '')
  if (correo.length <= 254 && formaDeCorreo.test(correo)) return correo
  throw new ErrorDeAuth(400, 'validation_failed', 'Unable to validate email address: invalid format')
}

/** Every sign-in carries them, and every session's token. */
const letrasDeMetadatos = 10_000

/** Refuses more of a person's own data than a name and some wishes come to. */
export function exigirMetadatosBreves(metadatos: Readonly<Record<string, unknown>>): void {
  if (JSON.stringify(metadatos).length <= letrasDeMetadatos) return
  throw new ErrorDeAuth(422, 'validation_failed', 'The data of an account is too long')
}

export function correoOcupado(): ErrorDeAuth {
  return new ErrorDeAuth(422, 'email_exists', 'A user with this email address has already been registered')
}

export function normalizarCorreo(escrito: string): string {
  return escrito.trim().toLowerCase()
}

export async function crearCuenta(base: Ejecutor, nueva: NuevaCuenta): Promise<Cuenta> {
  const correo = exigirCorreo(nueva.email)
  const [cuenta] = await conDuplicados(() =>
    base.consultar<Cuenta>(
      `insert into auth.users (id, email, encrypted_password, phone, raw_user_meta_data, raw_app_meta_data,
                               email_confirmed_at, banned_until)
       values (coalesce($1::uuid, gen_random_uuid()), $2, $3, $4, $5::jsonb, $6::jsonb,
               case when $7::boolean then now() end, $8)
       returning *`,
      [
        nueva.id ?? null,
        correo,
        nueva.cifrada ?? null,
        nueva.telefono || null,
        nueva.metadatos ?? {},
        { provider: 'email', providers: ['email'], ...nueva.metadatosDeAplicacion },
        nueva.confirmada,
        nueva.bloqueadaHasta ?? null,
      ],
    ),
  )
  if (!cuenta) throw new Error('The new account was not returned')
  return cuenta
}

export async function cuentaPorId(base: Ejecutor, id: string): Promise<Cuenta | undefined> {
  return (await base.consultar<Cuenta>('select * from auth.users where id = $1', [id]))[0]
}

export async function cuentaPorCorreo(base: Ejecutor, correo: string): Promise<Cuenta | undefined> {
  const filas = await base.consultar<Cuenta>('select * from auth.users where lower(email) = $1', [
    normalizarCorreo(correo),
  ])
  return filas[0]
}

/**
 * Changes an account, within the caller's transaction. A new password or a ban ends its sessions, and a new password
 * or address its open links: whoever held them may be the reason for the change. So may the sites at which it was in use.
 */
export async function cambiarCuenta(
  tx: Ejecutor,
  id: string,
  cambios: CambiosDeCuenta,
): Promise<Cuenta | undefined> {
  const correo = cambios.email === undefined ? null : exigirCorreo(cambios.email)
  const [cuenta] = await conDuplicados(() =>
    tx.consultar<Cuenta>(
      `update auth.users set
         email = coalesce($2, email),
         encrypted_password = coalesce($3, encrypted_password),
         phone = coalesce($4, phone),
         raw_user_meta_data = (raw_user_meta_data || $5::jsonb) - $6::text[],
         raw_app_meta_data = (raw_app_meta_data || $7::jsonb) - $8::text[],
         email_confirmed_at = case $9::boolean when true then coalesce(email_confirmed_at, now())
                                               when false then null else email_confirmed_at end,
         banned_until = case when $10::boolean then $11::timestamptz else banned_until end,
         updated_at = now()
       where id = $1 returning *`,
      [
        id,
        correo,
        cambios.cifrada ?? null,
        cambios.telefono || null,
        cambios.metadatos ?? {},
        clavesNulas(cambios.metadatos),
        cambios.metadatosDeAplicacion ?? {},
        clavesNulas(cambios.metadatosDeAplicacion),
        cambios.confirmada ?? null,
        cambios.bloqueadaHasta !== undefined,
        cambios.bloqueadaHasta ?? null,
      ],
    ),
  )
  if (!cuenta) return undefined
  if (cambios.metadatos) exigirMetadatosBreves(cuenta.raw_user_meta_data)
  if (cambios.cifrada || estaBloqueada(cuenta)) await cerrarSesiones(tx, id, cambios.sesionPropia)
  if (cambios.cifrada || correo) await anularEnlaces(tx, id)
  if (cambios.cifrada) await tx.consultar('delete from auth.sitios_conocidos where user_id = $1', [id])
  return cuenta
}

export function estaBloqueada({ banned_until }: Cuenta): boolean {
  return banned_until !== null && banned_until.getTime() > Date.now()
}

/**
 * Ends the sessions of an account. A statement after the one that changes the account, since only then it sees a
 * session that opened meanwhile.
 */
async function cerrarSesiones(tx: Ejecutor, id: string, salvo?: string): Promise<void> {
  await tx.consultar('delete from auth.sessions where user_id = $1 and id is distinct from $2::uuid', [
    id,
    salvo ?? null,
  ])
}

async function anularEnlaces(tx: Ejecutor, id: string): Promise<void> {
  await tx.consultar('delete from auth.one_time_tokens where user_id = $1', [id])
}

/**
 * Counts the address as proven by a link from its mail. Until then anybody could sign up with it: on the first proof
 * the password and the data of such a sign-up go, unless the link is the one that the sign-up itself asked for.
 */
export async function confirmarCuenta(
  tx: Ejecutor,
  id: string,
  porSuAlta: boolean,
): Promise<Cuenta | undefined> {
  const [primera] = await tx.consultar<Cuenta>(
    `update auth.users set
       email_confirmed_at = now(), updated_at = now(),
       encrypted_password = case when $2 then encrypted_password end,
       raw_user_meta_data = case when $2 or encrypted_password is null then raw_user_meta_data else '{}' end
     where id = $1 and email_confirmed_at is null returning *`,
    [id, porSuAlta],
  )
  if (!primera) return cuentaPorId(tx, id)
  await cerrarSesiones(tx, id)
  await anularEnlaces(tx, id)
  return primera
}

/**
 * Two sign-ups for one unproven address with different passwords: one of them is a stranger's, and nobody can tell
 * which. Neither password will open the account, only the links that its mail receives.
 */
export async function descartarAlta(base: Ejecutor, { id, encrypted_password }: Cuenta): Promise<void> {
  await base.consultar(
    `update auth.users set encrypted_password = null, raw_user_meta_data = '{}',
       raw_app_meta_data = raw_app_meta_data - 'sitio', updated_at = now()
     where id = $1 and encrypted_password = $2 and email_confirmed_at is null`,
    [id, encrypted_password],
  )
}

/** Removes an account with its sessions and links. The project's foreign keys may refuse it. */
export async function borrarCuenta(base: Ejecutor, id: string): Promise<boolean> {
  return (await base.consultar('delete from auth.users where id = $1 returning id', [id])).length > 0
}

export async function listarCuentas(
  base: Ejecutor,
  pagina: number,
  porPagina: number,
): Promise<{ cuentas: Cuenta[]; total: number }> {
  const cuentas = await base.consultar<Cuenta>(
    'select * from auth.users order by created_at desc, id limit $1 offset $2',
    [porPagina, (pagina - 1) * porPagina],
  )
  const [fila] = await base.consultar<{ total: number }>('select count(*)::int as total from auth.users')
  return { cuentas, total: fila?.total ?? 0 }
}

function clavesNulas(datos: Readonly<Record<string, unknown>> = {}): string[] {
  return Object.keys(datos).filter((clave) => datos[clave] === null)
}

async function conDuplicados<T>(escribir: () => Promise<T>): Promise<T> {
  try {
    return await escribir()
  } catch (causa) {
    if (!(causa instanceof ErrorDeBase) || causa.code !== '23505') throw causa
    if (causa.message.includes('users_phone')) {
      throw new ErrorDeAuth(422, 'phone_exists', 'A user with this phone number has already been registered')
    }
    throw causa.message.includes('users_email') ? correoOcupado() : causa
  }
}
