import type { Context } from 'hono'
import { sitioPublico } from '../ajustes.ts'
import { dominioDe } from '../dominioDe.ts'
import type { Plataforma } from '../plataforma.ts'
import type { Cuenta } from './cuentas.ts'
import { conexionDe, sinPrefijo } from './peticion.ts'

/** Decides where links may lead: a link carries the keys to an account, so never to a stranger's host. */
export class Direcciones {
  readonly #plataforma: Plataforma

  constructor(plataforma: Plataforma) {
    this.#plataforma = plataforma
  }

  /**
   * The address of the platform's own pages. The host that a request names counts only where it is this machine's:
   * anybody can ask for a mail to somebody else, and name any host.
   */
  origen(c: Context): string {
    const { ajustes } = this.#plataforma
    if (ajustes.sitio) return ajustes.sitio.origin
    const pedida = new URL(c.req.url)
    if (this.#esLaPlataforma(pedida.hostname, c)) return pedida.origin
    return `http://localhost:${conexionDe(c)?.localPort ?? ajustes.puerto}`
  }

  /**
   * Where a link with the keys to an account leads: to the wished address on the platform's own host, or on one where the
   * account has been in use. A restaurant's sub-domain is not enough, since anybody can open a restaurant. Every other
   * address becomes the same page on the platform's own host.
   */
  async destino(c: Context, pedido: string | undefined, cuenta: Cuenta): Promise<URL> {
    const url = this.#leer(pedido)
    if (!url) return new URL(this.origen(c))
    if (this.#esLaPlataforma(url.hostname, c)) return url
    const vaAhi =
      (await this.#haEstadoEn(url.hostname, cuenta)) && (await this.#permiteElProyecto(url.hostname, cuenta))
    return vaAhi ? url : this.#enLaPlataforma(c, url)
  }

  /**
   * Where a link leads that opened nothing. Anybody can write such a one with the platform's name in front, so it leads to
   * nobody's own domain.
   */
  destinoSinLlaves(c: Context, pedido: string | undefined): URL {
    const url = this.#leer(pedido)
    if (!url) return new URL(this.origen(c))
    const esDeCasa = this.#esLaPlataforma(url.hostname, c) || this.#esDeRestaurante(url.hostname)
    return esDeCasa ? url : this.#enLaPlataforma(c, url)
  }

  #enLaPlataforma(c: Context, { pathname, search }: URL): URL {
    // The address is set part by part: a path that begins with two slashes would name a host of its own.
    const url = new URL(this.origen(c))
    url.pathname = pathname
    url.search = search
    return url
  }

  /** The public address of the platform, if it has one. */
  #publica(): URL | undefined {
    return sitioPublico(this.#plataforma.ajustes)
  }

  /**
   * Behind a public address all hosts answer by its scheme and port. Anywhere else somebody on the reader's Wi-Fi, or a
   * program on his machine, would be waiting for the keys.
   */
  #leer(pedido: string | undefined): URL | null {
    const url = leerDireccion(pedido)
    const publica = this.#publica()
    if (url && publica) {
      url.protocol = publica.protocol
      url.port = publica.port
    }
    return url
  }

  #dominios(): string[] {
    const publica = this.#publica()
    if (publica) return [dominioDe(publica.hostname)]
    const { sitio } = this.#plataforma.ajustes
    return sitio ? ['localhost', dominioDe(sitio.hostname)] : ['localhost']
  }

  #esLaPlataforma(anfitrion: string, c: Context): boolean {
    if (this.#publica()) return this.#dominios().includes(dominioDe(anfitrion))
    const numero = anfitrion.replace(/^\[|\]$/g, '')
    return (
      this.#dominios().includes(dominioDe(anfitrion)) ||
      numero === '127.0.0.1' ||
      numero === '::1' ||
      numero === sinPrefijo(conexionDe(c)?.localAddress)
    )
  }

  #esDeRestaurante(anfitrion: string): boolean {
    return this.#dominios().some((dominio) => anfitrion.endsWith(`.${dominio}`))
  }

  /** Whether the account has signed in at the host, or signs up there just now. */
  async #haEstadoEn(anfitrion: string, cuenta: Cuenta): Promise<boolean> {
    if (!cuenta.email_confirmed_at && cuenta.raw_app_meta_data.sitio === anfitrion) return true
    const visitas = await this.#plataforma.base.consultar(
      'select from auth.sitios_conocidos where user_id = $1 and sitio = $2',
      [cuenta.id, anfitrion],
    )
    return visitas.length > 0
  }

  /** The project knows whose a host is. Without one that says so, only the platform's sub-domains will do. */
  async #permiteElProyecto(anfitrion: string, cuenta: Cuenta): Promise<boolean> {
    const { base } = this.#plataforma
    if (!(await this.#tiene('redireccion_permitida'))) return this.#esDeRestaurante(anfitrion)
    const [fila] = await base.consultar<{ permitida: boolean | null }>(
      'select auth_hooks.redireccion_permitida($1, $2) as permitida',
      [anfitrion, cuenta.id],
    )
    return fila?.permitida === true
  }

  /** The restaurant for which a letter speaks whose link leads there; null where the platform writes to its own people. */
  async restauranteDe({ host }: URL, { id }: Cuenta): Promise<string | null> {
    if (!(await this.#tiene('restaurante_de'))) return null
    const [fila] = await this.#plataforma.base.consultar<{ nombre: string | null }>(
      'select auth_hooks.restaurante_de($1, $2) as nombre',
      [host, id],
    )
    return fila?.nombre ?? null
  }

  async #tiene(funcion: 'redireccion_permitida' | 'restaurante_de'): Promise<boolean> {
    const [fila] = await this.#plataforma.base.consultar<{ existe: boolean }>(
      'select to_regprocedure($1) is not null as existe',
      [`auth_hooks.${funcion}(text,uuid)`],
    )
    return fila?.existe === true
  }
}

function leerDireccion(pedido: string | undefined): URL | null {
  const url = pedido ? URL.parse(pedido) : null
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url : null
}
