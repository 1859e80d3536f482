import type { Context } from 'hono'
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
   * The address at which this server is reached. The host that a request names counts only where it is this machine's:
   * anybody can ask for a mail to somebody else, and name any host.
   */
  origen(c: Context): string {
    const { ajustes } = this.#plataforma
    if (ajustes.sitio) return ajustes.sitio.origin
    const pedida = new URL(c.req.url)
    if (this.#esPropio(pedida.hostname, c)) return pedida.origin
    return `http://localhost:${conexionDe(c)?.localPort ?? ajustes.puerto}`
  }

  /**
   * Where a link leads: to the wished address when its host is the platform's, or one that the project allows for this
   * account. `cuenta` is null for an answer that carries no keys: then any host that the project knows will do. Every
   * other address becomes the same page on the platform's own host.
   */
  async destino(c: Context, pedido: string | undefined, cuenta: Cuenta | null): Promise<URL> {
    const url = pedido ? URL.parse(pedido) : null
    const sitio = new URL(this.origen(c))
    if (url?.protocol !== 'https:' && url?.protocol !== 'http:') return sitio
    if (this.#esPropio(url.hostname, c) || (await this.#permiteElProyecto(url.hostname, cuenta))) return url
    // The address is set part by part: a path that begins with two slashes would name a host of its own.
    sitio.pathname = url.pathname
    sitio.search = url.search
    return sitio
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
  async #permiteElProyecto(anfitrion: string, cuenta: Cuenta | null): Promise<boolean> {
    const { base } = this.#plataforma
    const [funcion] = await base.consultar<{ existe: boolean }>(
      `select to_regprocedure('auth_hooks.redireccion_permitida(text,uuid)') is not null as existe`,
    )
    if (!funcion?.existe) return false
    const [fila] = await base.consultar<{ permitida: boolean | null }>(
      'select auth_hooks.redireccion_permitida($1, $2) as permitida',
      [anfitrion, cuenta?.id ?? null],
    )
    return fila?.permitida === true
  }
}

function esDe(anfitrion: string, dominio: string): boolean {
  return anfitrion === dominio || anfitrion.endsWith(`.${dominio}`)
}
