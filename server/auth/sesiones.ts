import { createHmac, timingSafeEqual } from 'node:crypto'
import { SignJWT } from 'jose'
import type { Claves } from '../claves.ts'
import type { BaseDatos } from '../database/base.ts'
import { type Cuenta, cuentaPorId, estaBloqueada } from './cuentas.ts'
import { ErrorDeAuth } from './errores.ts'
import type { Procedencia } from './procedencia.ts'
import { usuarioDe } from './usuario.ts'

/** How a person proved who they are when the session began. */
type Metodo = 'password' | 'otp' | 'recovery'
type Alcance = 'global' | 'local' | 'others'

interface Sesion {
  readonly id: string
  readonly user_id: string
  readonly refresh_token_counter: number
  readonly method: Metodo
  readonly created_at: Date
}

const vidaDelAcceso = 3600
/** Addresses and sites that are remembered of an account. Whoever asks names both himself, as often as he likes. */
const lugaresPorCuenta = 100

export class Sesiones {
  readonly #base: BaseDatos
  readonly #firma: Uint8Array

  constructor(base: BaseDatos, claves: Claves) {
    this.#base = base
    this.#firma = new TextEncoder().encode(claves.firma)
  }

  async abrir(cuenta: Cuenta, metodo: Metodo, desde: Procedencia) {
    exigirSinBloqueo(cuenta)
    // The account is checked once more: a ban or a new password that came since it was read has already ended its
    // sessions, and would miss this one.
    const [sesion] = await this.#base.consultar<Sesion>(
      `with entrada as (
         update auth.users set last_sign_in_at = now()
         where id = $1 and encrypted_password is not distinct from $3
           and (banned_until is null or banned_until <= now())
         returning id
       )
       insert into auth.sessions (user_id, method, tag) select id, $2, $4 from entrada returning *`,
      [cuenta.id, metodo, cuenta.encrypted_password, desde.sitio ?? null],
    )
    if (!sesion) throw new ErrorDeAuth(403, 'user_not_found', 'The account has changed, sign in again')
    await this.recordar(cuenta.id, desde)
    return this.#entregar({ ...cuenta, last_sign_in_at: sesion.created_at }, sesion)
  }

  /**
   * Trades a refresh token for the next one. The token before the current one still gets the current one: two
   * tabs may refresh at once, and an answer lost on a bad network must not sign a till out. Anything older was
   * copied, and ends the session for thief and owner.
   */
  async renovar(token: string, desde: Procedencia) {
    const { id, contador } = this.#leer(token)
    const sesion = await this.#base.transaccion(async (tx) => {
      const [guardada] = await tx.consultar<Sesion>('select * from auth.sessions where id = $1 for update', [
        id,
      ])
      const atraso = (guardada?.refresh_token_counter ?? 0) - contador
      if (atraso > 1) {
        await tx.consultar('delete from auth.sessions where id = $1', [id])
        return 'copiada'
      }
      if (atraso === 1) return guardada
      const [renovada] = await tx.consultar<Sesion>(
        `update auth.sessions set refresh_token_counter = refresh_token_counter + 1, refreshed_at = now(),
           tag = coalesce($2, tag)
         where id = $1 returning *`,
        [id, desde.sitio ?? null],
      )
      return renovada
    })
    if (sesion === 'copiada') {
      throw new ErrorDeAuth(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used')
    }
    const cuenta = sesion && (await cuentaPorId(this.#base, sesion.user_id))
    if (!sesion || !cuenta) throw tokenDesconocido()
    exigirSinBloqueo(cuenta)
    // Noted at each renewal too: restaurants get new addresses from their provider while everybody stays signed in.
    await this.recordar(cuenta.id, desde)
    return this.#entregar(cuenta, sesion)
  }

  async cerrar(usuario: string, sesion: string | undefined, alcance: Alcance): Promise<void> {
    await this.#base.consultar(
      `delete from auth.sessions where user_id = $1
         and case $3 when 'local' then id = $2::uuid when 'others' then id is distinct from $2::uuid else true end`,
      [usuario, sesion ?? null, alcance],
    )
  }

  /** Notes from where the account is in use, and forgets where it was not seen for a season. */
  async recordar(usuario: string, { direccion = '', dispositivo, sitio }: Procedencia): Promise<void> {
    await this.#base.consultar(
      `with olvidadas as (
         delete from auth.direcciones_conocidas
         where user_id = $1 and direccion <> all ($2) and (vista_at < now() - interval '90 days' or direccion in (
           select direccion from auth.direcciones_conocidas where user_id = $1 order by vista_at desc offset $4))
       ), olvidados as (
         delete from auth.sitios_conocidos
         where user_id = $1 and sitio is distinct from $3 and (vista_at < now() - interval '90 days' or sitio in (
           select sitio from auth.sitios_conocidos where user_id = $1 order by vista_at desc offset $4))
       ), sitio as (
         insert into auth.sitios_conocidos (user_id, sitio)
         select id, $3 from auth.users where id = $1 and $3::text is not null
         on conflict (user_id, sitio) do update set vista_at = now()
       )
       insert into auth.direcciones_conocidas (user_id, direccion) select id, unnest($2::text[]) from auth.users where id = $1
       on conflict (user_id, direccion) do update set vista_at = now()`,
      [usuario, dispositivo ? [direccion, dispositivo] : [direccion], sitio ?? null, lugaresPorCuenta],
    )
  }

  async #entregar(cuenta: Cuenta, sesion: Sesion) {
    const ahora = Math.floor(Date.now() / 1000)
    const usuario = usuarioDe(cuenta)
    const acceso = await new SignJWT({
      role: usuario.role,
      email: usuario.email,
      phone: usuario.phone,
      app_metadata: usuario.app_metadata,
      user_metadata: usuario.user_metadata,
      session_id: sesion.id,
      aal: 'aal1',
      amr: [{ method: sesion.method, timestamp: Math.floor(sesion.created_at.getTime() / 1000) }],
      is_anonymous: false,
    })
      .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
      .setSubject(cuenta.id)
      .setAudience('authenticated')
      .setIssuedAt(ahora)
      .setExpirationTime(ahora + vidaDelAcceso)
      .sign(this.#firma)
    return {
      access_token: acceso,
      token_type: 'bearer',
      expires_in: vidaDelAcceso,
      expires_at: ahora + vidaDelAcceso,
      refresh_token: this.#sellar(sesion.id, sesion.refresh_token_counter),
      user: usuario,
    }
  }

  #sellar(id: string, contador: number): string {
    // The first word keeps these seals apart from the access tokens that the same key signs.
    const sello = createHmac('sha256', this.#firma).update(`refresh:${id}.${contador}`).digest('base64url')
    return `${id}.${contador}.${sello}`
  }

  #leer(token: string): { id: string; contador: number } {
    const [id = '', contador = ''] = token.split('.')
    const propio = Buffer.from(this.#sellar(id, Number(contador)))
    const recibido = Buffer.from(token)
    if (propio.length !== recibido.length || !timingSafeEqual(propio, recibido)) throw tokenDesconocido()
    return { id, contador: Number(contador) }
  }
}

export function exigirSinBloqueo(cuenta: Cuenta): void {
  if (estaBloqueada(cuenta)) throw new ErrorDeAuth(400, 'user_banned', 'User is banned')
}

function tokenDesconocido(): ErrorDeAuth {
  return new ErrorDeAuth(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found')
}
