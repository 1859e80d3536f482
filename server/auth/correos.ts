import type { Context } from 'hono'
import type { Plataforma } from '../plataforma.ts'
import { Buzon } from './buzon.ts'
import { redactar, redactarCambio, redactarYaTiene } from './cartas.ts'
import type { Cuenta } from './cuentas.ts'
import type { Direcciones } from './direcciones.ts'
import { type CambioDeCorreo, contarEnlaces, crearEnlace, type TipoDeEnlace } from './enlaces.ts'
import { ErrorDeAuth } from './errores.ts'
import { Limite } from './limite.ts'
import { LimitePorDireccion } from './limitePorDireccion.ts'
import { direccionDe, lineaDe } from './peticion.ts'

/**
 * Letters of a kind that somebody can have within the hour. All of them still say or open the same, so that he needs no
 * further one; from a thousand networks strangers would else fill his mailbox, until no provider takes our letters.
 */
const cartasPorBuzon = 12

/** Makes the links that open accounts, and mails them. */
export class Correos {
  readonly #plataforma: Plataforma
  readonly #direcciones: Direcciones
  readonly #buzon: Buzon
  readonly #porCorreo: Limite
  readonly #porDireccion: LimitePorDireccion
  /** One person may have his link sent again; nobody fills another one's mailbox, nor keeps him from asking himself. */
  readonly #porPareja: Limite
  readonly #avisos: Limite

  constructor(plataforma: Plataforma, direcciones: Direcciones) {
    this.#plataforma = plataforma
    this.#direcciones = direcciones
    this.#buzon = new Buzon(plataforma.ajustes)
    this.#porCorreo = new Limite(plataforma.base, 'correo', 1, 60)
    this.#porDireccion = new LimitePorDireccion(plataforma.base, 'correo por direccion', 60, 60 * 60)
    this.#porPareja = new Limite(plataforma.base, 'correo por pareja', 10, 60 * 60)
    this.#avisos = new Limite(plataforma.base, 'aviso de cuenta', cartasPorBuzon, 60 * 60)
  }

  /**
   * Refuses a mail too soon after the last one. To be called before the address is looked up, so that all are answered
   * alike.
   */
  async exigirPausa(c: Context, tipo: TipoDeEnlace, correo: string): Promise<void> {
    const clave = `${tipo} ${correo}`
    const espera = await this.#porCorreo.contar(clave)
    if (espera) {
      throw new ErrorDeAuth(
        429,
        'over_email_send_rate_limit',
        `For security purposes, you can only request this after ${espera} seconds.`,
      )
    }
    const direccion = direccionDe(c)
    const lleno =
      direccion &&
      ((await this.#porPareja.contar(`${lineaDe(direccion)} ${clave}`)) ||
        (await this.#porDireccion.contar(direccion)))
    if (lleno) {
      // No mail goes out, so the pause must not count: the address's owner may ask for one from elsewhere at once.
      await this.#porCorreo.devolver(clave)
      throw new ErrorDeAuth(429, 'over_email_send_rate_limit', 'Email rate limit exceeded')
    }
  }

  async enlace(c: Context, cuenta: Cuenta, tipo: TipoDeEnlace, cambio?: CambioDeCorreo) {
    const destino = await this.#direcciones.destino(c, c.req.query('redirect_to'), cuenta)
    const token = await crearEnlace(this.#plataforma.base, cuenta, { tipo, destino, cambio })
    const url = new URL('/auth/v1/verify', this.#direcciones.origen(c))
    url.search = new URLSearchParams({ token, type: tipo, redirect_to: destino.href }).toString()
    return { url: url.href, token, destino: destino.href }
  }

  async enviar(c: Context, cuenta: Cuenta, tipo: TipoDeEnlace): Promise<void> {
    if (!cuenta.email || (await contarEnlaces(this.#plataforma.base, cuenta, tipo)) >= cartasPorBuzon) return
    const enlace = await this.enlace(c, cuenta, tipo)
    const nombre = await this.#nombrePara(cuenta, enlace.destino)
    await this.#buzon.enviar({ para: cuenta.email, ...redactar(tipo, nombre, enlace.url) })
  }

  /** Tells whoever signs up once more of the account that he has. The letter opens nothing. */
  async recordarCuenta(c: Context, cuenta: Cuenta): Promise<void> {
    if (!cuenta.email || (await this.#avisos.contar(cuenta.email))) return
    const sitio = this.#direcciones.destinoSinLlaves(c, c.req.query('redirect_to'))
    const nombre = await this.#nombrePara(cuenta, sitio.href)
    const enlace = new URL('/restablecer', sitio).href
    await this.#buzon.enviar({ para: cuenta.email, ...redactarYaTiene(nombre, enlace) })
  }

  /** Asks both addresses, the one that the account has and the one that it is to get. */
  async preguntarPorCambio(c: Context, cuenta: Cuenta, correoNuevo: string): Promise<void> {
    for (const para of [correoNuevo, cuenta.email]) {
      if (!para || (await this.#avisos.contar(`cambio ${para}`))) continue
      const { url, destino } = await this.enlace(c, cuenta, 'email_change', { correoNuevo, para })
      const carta = para === correoNuevo ? 'email_change' : 'email_change_current'
      const nombre = await this.#nombrePara(cuenta, destino)
      await this.#buzon.enviar({ para, ...redactar(carta, nombre, url, correoNuevo) })
    }
  }

  /** Where no mail is confirmed the account has its new address at once; whoever reads the old one hears of it. */
  async avisarDelCambio(c: Context, cuenta: Cuenta, correoNuevo: string): Promise<void> {
    if (!cuenta.email || (await this.#avisos.contar(`cambio ${cuenta.email}`))) return
    const nombre = await this.#nombrePara(cuenta, this.#direcciones.origen(c))
    await this.#buzon.enviar({ para: cuenta.email, ...redactarCambio(nombre, correoNuevo) })
  }

  /** Where the letter says that the account is. */
  async #nombrePara(cuenta: Cuenta, destino: string): Promise<string> {
    return (await this.#direcciones.restauranteDe(new URL(destino), cuenta)) ?? this.#buzon.nombre
  }
}
