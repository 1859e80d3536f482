/*
 * Signs somebody in by phone number and password. The database turns the number into the mails of
 * its accounts, and these are tried one after another with the password until one opens a session,
 * whose tokens are the answer.
 */
import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

/** Tried where a number has no account, so that the time does not tell which numbers have one. */
const deNadie = (): string => `${crypto.randomUUID()}@sin-cuenta.invalid`

// Opens an account by its number and password.
servir(async (peticion) => {
  const { company = null, telefono, password } = await leerCuerpo(peticion)
  if (typeof telefono !== 'string' || typeof password !== 'string')
    throw new Rechazo('Escribe tu celular y tu contraseña')
  const correos = await respuestaDe<string[] | null>(
    comoServicio().rpc('telefono_cuentas', {
      p_company: company,
      p_telefono: telefono,
      p_visitante: direccionDe(peticion),
    }),
  )
  // Only null means too many attempts. An empty list is a number without an account and goes on to
  // the loop.
  if (!correos) throw new Rechazo('Demasiados intentos. Espera unos minutos.', { estado: 429 })
  for (const email of correos.length > 0 ? correos : [deNadie()]) {
    const { data, error } = await comoServicio().auth.signInWithPassword({ email, password })
    if (data.session) {
      const { access_token, refresh_token } = data.session
      return { access_token, refresh_token }
    }
    if (error?.code === 'email_not_confirmed') {
      throw new Rechazo('Confirma tu cuenta con el enlace que te mandamos por correo.', {
        datos: { correo: email },
      })
    }
    // This ends the loop, as an unconfirmed mail does; after other errors, such as a wrong
    // password, the next account is tried.
    if (error && error.status === 429)
      throw new Rechazo('Demasiados intentos. Espera unos minutos.', { estado: 429 })
  }
  throw new Rechazo('Número o contraseña incorrectos.')
})
