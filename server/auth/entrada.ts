import type { BaseDatos } from '../database/base.ts'
import { coincideContrasena } from './contrasenas.ts'
import { type Cuenta, cuentaPorCorreo, normalizarCorreo } from './cuentas.ts'
import { demasiadasPeticiones, ErrorDeAuth } from './errores.ts'
import { Limite } from './limite.ts'
import { LimitePorDireccion } from './limitePorDireccion.ts'
import { lineaDe } from './peticion.ts'
import type { Procedencia } from './procedencia.ts'

const cuartoDeHora = 15 * 60
const unDia = 24 * 60 * 60

/**
 * Checks passwords and slows guessing down. Thirty failures shut one address out of one account. A hundred shut an
 * address out of all accounts, and an account to all addresses, except where the account has been in use at that
 * address. A browser in which it was signed in before counts for itself alone: a stranger can lock out neither an owner on
 * the road nor the staff whose Wi-Fi he shares. Nor somebody with a new phone: the first tries of a line come through all
 * the same, as long as hundreds of lines do not guess together.
 */
export class Entrada {
  readonly #base: BaseDatos
  readonly #porPareja: Limite
  readonly #porDireccion: LimitePorDireccion
  readonly #porCuenta: Limite
  readonly #primerosDeLinea: Limite
  readonly #primerosDeTodas: Limite

  constructor(base: BaseDatos) {
    this.#base = base
    this.#porPareja = new Limite(base, 'entrada', 30, cuartoDeHora)
    this.#porDireccion = new LimitePorDireccion(base, 'entrada por direccion', 100, cuartoDeHora)
    this.#porCuenta = new Limite(base, 'entrada por cuenta', 100, cuartoDeHora)
    this.#primerosDeLinea = new Limite(base, 'primeros de una linea', 5, unDia)
    this.#primerosDeTodas = new Limite(base, 'primeros de todas', 1_000, unDia)
  }

  async comprobar(
    escrito: string,
    contrasena: string,
    { direccion, dispositivo }: Procedencia,
  ): Promise<Cuenta> {
    const correo = normalizarCorreo(escrito)
    const cuenta = await cuentaPorCorreo(this.#base, correo)
    const enSuDispositivo = dispositivo !== undefined && (await this.#esConocida(cuenta, dispositivo))
    // The try is counted before the slow check: tries that run side by side must not pass as one. The limit leaves room
    // for a whole shift that signs in to one account at once.
    const pareja = `${enSuDispositivo ? dispositivo : direccion} ${correo}`
    if (await this.#porPareja.contar(pareja)) throw demasiadasPeticiones()
    const llenos = !enSuDispositivo && (await this.#contarAjenos(correo, direccion))
    if (llenos && !(await this.#esConocida(cuenta, direccion))) throw demasiadasPeticiones()

    const fila = direccion && lineaDe(direccion)
    if (!(await coincideContrasena(contrasena, cuenta?.encrypted_password, fila)) || !cuenta) {
      // A known account gets the same answer as an unknown one: the difference would tell who works at this address.
      throw llenos
        ? demasiadasPeticiones()
        : new ErrorDeAuth(400, 'invalid_credentials', 'Invalid login credentials')
    }
    await this.#porPareja.olvidar(pareja)
    if (!llenos && !enSuDispositivo) {
      await this.#porCuenta.devolver(correo)
      if (direccion) await this.#porDireccion.devolver(direccion)
    }

    if (!cuenta.email_confirmed_at) throw new ErrorDeAuth(400, 'email_not_confirmed', 'Email not confirmed')
    return cuenta
  }

  /** Whether the address or the account has seen too many failures; otherwise both count one more. */
  async #contarAjenos(correo: string, direccion: string | undefined): Promise<boolean> {
    if (direccion && (await this.#porDireccion.contar(direccion))) return true
    if (!(await this.#porCuenta.contar(correo))) return false
    if (direccion && (await this.#esDeLosPrimeros(correo, lineaDe(direccion)))) return false
    if (direccion) await this.#porDireccion.devolver(direccion)
    return true
  }

  async #esDeLosPrimeros(correo: string, linea: string): Promise<boolean> {
    return (
      !(await this.#primerosDeLinea.contar(`${linea} ${correo}`)) &&
      !(await this.#primerosDeTodas.contar(correo))
    )
  }

  async #esConocida(cuenta: Cuenta | undefined, direccion = ''): Promise<boolean> {
    if (!cuenta) return false
    const vistas = await this.#base.consultar(
      'select from auth.direcciones_conocidas where user_id = $1 and direccion = $2',
      [cuenta.id, direccion],
    )
    return vistas.length > 0
  }
}
