import type { BaseDatos } from '../database/base.ts'
import { coincideContrasena } from './contrasenas.ts'
import { type Cuenta, cuentaPorCorreo, normalizarCorreo } from './cuentas.ts'
import { ErrorDeAuth } from './errores.ts'
import { Limite } from './limite.ts'

const cuartoDeHora = 15 * 60

/**
 * Checks passwords and slows guessing down. Thirty failures shut one address out of one account, a hundred shut it
 * out of all. A hundred failures from many addresses close the account to new addresses only: those that are
 * signed in to it go on, so a stranger cannot lock its owner out.
 */
export class Entrada {
  readonly #base: BaseDatos
  readonly #porPareja = new Limite(30, cuartoDeHora)
  readonly #porDireccion = new Limite(100, cuartoDeHora)
  readonly #porCuenta = new Limite(100, cuartoDeHora)

  constructor(base: BaseDatos) {
    this.#base = base
  }

  async comprobar(escrito: string, contrasena: string, direccion: string | undefined): Promise<Cuenta> {
    const correo = normalizarCorreo(escrito)
    const pareja = `${direccion} ${correo}`
    const cuenta = await cuentaPorCorreo(this.#base, correo)
    if (
      this.#porPareja.espera(pareja) ||
      (direccion && this.#porDireccion.espera(direccion)) ||
      (this.#porCuenta.espera(correo) && !(await this.#esConocida(cuenta, direccion)))
    ) {
      throw new ErrorDeAuth(429, 'over_request_rate_limit', 'Request rate limit reached')
    }
    // Counted before the slow check: tries that run side by side must not pass as one. The limit leaves room for a
    // whole shift that signs in to one account at once.
    this.#porPareja.anotar(pareja)
    this.#porCuenta.anotar(correo)
    if (direccion) this.#porDireccion.anotar(direccion)

    if (!(await coincideContrasena(contrasena, cuenta?.encrypted_password)) || !cuenta) {
      throw new ErrorDeAuth(400, 'invalid_credentials', 'Invalid login credentials')
    }
    this.#porPareja.olvidar(pareja)
    this.#porCuenta.devolver(correo)
    if (direccion) this.#porDireccion.devolver(direccion)

    if (!cuenta.email_confirmed_at) throw new ErrorDeAuth(400, 'email_not_confirmed', 'Email not confirmed')
    return cuenta
  }

  async #esConocida(cuenta: Cuenta | undefined, direccion: string | undefined): Promise<boolean> {
    if (!cuenta) return false
    const sesiones = await this.#base.consultar(
      'select 1 from auth.sessions where user_id = $1 and ip is not distinct from $2 limit 1',
      [cuenta.id, direccion ?? null],
    )
    return sesiones.length > 0
  }
}
