/*
 * Finds out who stands behind a request's bearer token. Each check starts from the token's
 * verified claims: one goes on to read the account and its session from the database, the other
 * goes by the role claim alone. A missing token is answered with 401, one that fails verification
 * with 403.
 */
import type { Context } from 'hono'
import { ErrorDeIdentidad, portadorDe, type Reclamos } from '../identidad.ts'
import type { Plataforma } from '../plataforma.ts'
import type { Cuenta } from './cuentas.ts'
import { ErrorDeAuth } from './errores.ts'
import { exigirSinBloqueo } from './sesiones.ts'

async function reclamosDe(c: Context, { verificador }: Plataforma): Promise<Reclamos> {
  const token = portadorDe(c.req.raw.headers)
  if (!token) throw new ErrorDeAuth(401, 'no_authorization', 'This endpoint requires a valid Bearer token')
  try {
    return await verificador.reclamos(token)
  } catch (causa) {
    // Only a refused token becomes a 403. Other failures pass through unchanged, so that a fault
    // of the server does not look like a bad token.
    if (!(causa instanceof ErrorDeIdentidad)) throw causa
    throw new ErrorDeAuth(403, 'bad_jwt', `invalid JWT: ${causa.message}`)
  }
}

/** The account that asks, as long as the session behind its token lives: a token alone outlasts a ban or sign-out. */
export async function cuentaDelPortador(
  c: Context,
  plataforma: Plataforma,
): Promise<{ cuenta: Cuenta; sesion: string | undefined }> {
  const { sub, session_id: sesion } = await reclamosDe(c, plataforma)
  if (!sub) throw new ErrorDeAuth(403, 'bad_jwt', 'invalid claim: missing sub claim')
  // A token without a session claim passes null and skips the session test. Otherwise the session
  // must exist and belong to this very account.
  const [cuenta] = await plataforma.base.consultar<Cuenta>(
    `select * from auth.users where id = $1
       and ($2::uuid is null or exists (select from auth.sessions where id = $2::uuid and user_id = users.id))`,
    [sub, sesion ?? null],
  )
  if (!cuenta) {
    // The query does not tell a lost session from a lost account, so a token with a session claim
    // gets the first answer in both cases.
    throw sesion
      ? new ErrorDeAuth(403, 'session_not_found', 'Session from session_id claim in JWT does not exist')
      : new ErrorDeAuth(403, 'user_not_found', 'User from sub claim in JWT does not exist')
  }
  exigirSinBloqueo(cuenta)
  return { cuenta, sesion }
}

export async function exigirAdministracion(c: Context, plataforma: Plataforma): Promise<void> {
  const { role } = await reclamosDe(c, plataforma)
  if (role !== 'service_role') throw new ErrorDeAuth(403, 'not_admin', 'User not allowed')
}
