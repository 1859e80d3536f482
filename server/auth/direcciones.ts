import type { Context } from 'hono'
import type { Plataforma } from '../plataforma.ts'
import { conexionDe, sinPrefijo } from './peticion.ts'

/** Decides where links may lead: a link carries the keys to an account, so never to a stranger's host. */
export class Direcciones {
  readonly #plataforma: Plataforma

  constructor(plataforma: Plataforma) {
    this.#plataforma = plataforma
  }

  /**
   * The address at which this server is reached. The host that a request names is its caller's word: anybody can
   * ask for a mail to somebody else, so it counts only where it is this machine's.
   */
  origen(c: Context): string {
    const { ajustes } = this.#plataforma
    if (ajustes.sitio) return ajustes.sitio.origin
    const pedida = new URL(c.req.url)
    if (this.#esPropio(pedida.hostname, c)) return pedida.origin
    return `http://localhost:${conexionDe(c)?.localPort ?? ajustes.puerto}`
  }

  /** The wished address when its host is one of the platform's or of the project's, else the site's. */
  async destino(c: Context, pedido: string | undefined): Promise<URL> {
    const url = pedido ? URL.parse(pedido) : null
    const permitido =
      url !== null &&
      (url.protocol === 'https:' || url.protocol === 'http:') &&
      (this.#esPropio(url.hostname, c) || (await this.#permiteElProyecto(url.hostname)))
    return permitido ? url : new URL(this.origen(c))
  }

  #esPropio(anfitrion: string, c: Context): boolean {
    const sitio = this.#plataforma.ajustes.sitio?.hostname
    const numero = anfitrion.replace(/^\[|\]$/g, '')
    return (
      esDe(anfitrion, 'localhost') ||
      (sitio !== undefined && esDe(anfitrion, sitio)) ||
      numero === '127.0.0.1' ||
      numero === '::1' ||
      numero === sinPrefijo(conexionDe(c)?.localAddress)
    )
  }

  /** A project may allow more hosts, such as its customers' own domains. */
  async #permiteElProyecto(anfitrion: string): Promise<boolean> {
    const { base } = this.#plataforma
    const [funcion] = await base.consultar<{ existe: boolean }>(
      `select to_regprocedure('auth_hooks.redireccion_permitida(text)') is not null as existe`,
    )
    if (!funcion?.existe) return false
    const [fila] = await base.consultar<{ permitida: boolean | null }>(
      'select auth_hooks.redireccion_permitida($1) as permitida',
      [anfitrion],
    )
    return fila?.permitida === true
  }
}

function esDe(anfitrion: string, dominio: string): boolean {
  return anfitrion === dominio || anfitrion.endsWith(`.${dominio}`)
}
