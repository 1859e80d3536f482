import { hash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BaseDatos } from '../database/base.ts'
import { BaseAusente } from '../database/errores.ts'
import type { Identidad } from '../identidad.ts'
import { ModuloDelCliente } from './ModuloDelCliente.ts'
import { primeroLoDibujado } from './primeroLoDibujado.ts'
import { TiempoDeDibujo } from './TiempoDeDibujo.ts'

/** What the built client offers for the server: the page with what it will ask for first, and its first view. */
interface Pintor {
  /** What stands at a path of a restaurant's site, under the one address that it is drawn for. */
  readonly lugarDe: (ruta: string, servida: Servida) => Lugar
  readonly pintarPagina: (html: string, lugar: Lugar, servida: Servida) => string
  /** The page of a host that no restaurant has. */
  readonly pintarSinRestaurante: (html: string) => string
}

interface Lugar {
  readonly ruta: string
  readonly falta: boolean
}

interface Servida {
  readonly host: string
  readonly empresa: { readonly id: string }
  readonly contenido: unknown
  readonly carta?: unknown
  readonly entregas: unknown
  readonly platillo?: unknown
  readonly sucursales?: unknown
  readonly momento: number
}

interface Vestida {
  readonly pagina: string
  /** Whether nothing stands at the address, which the page says as well. */
  readonly falta: boolean
}

/** The same for the platform's own site. */
interface PintorDePlataforma {
  readonly esDePlataforma: (direccion: URL) => boolean
  readonly hayEnPlataforma: (ruta: string) => boolean
  /** Null for the application's own paths. */
  readonly pintarPlataforma: (html: string, ruta: string, origen: string) => Promise<string | null>
}

/** The paths that are no public page of a restaurant, on which there is nothing that the server could draw. */
const sinVista = /^\/(pos|registro|restablecer|plataforma|seguir|p|cocina)(\/|$)/

/** A machine's own names: a client built for a single restaurant shows it there, and no host tells which. */
const sinNombre = /^(localhost|127\.0\.0\.1|\[::1\]|0\.0\.0\.0)$/

/** The pages that begin with the menu, or with a part of it. */
const conCarta = /^\/(menu|promociones)?\/?$/

/** The page of one dish, by its name in the address. */
const dePlatillo = /^\/producto\/([^/]+)\/?$/

/** The list of branches, and the page of each. */
const conSucursales = /^\/sucursales(\/|$)/

interface DeLaPagina extends Pick<Servida, 'contenido' | 'entregas' | 'platillo' | 'sucursales'> {
  readonly cabe: boolean | null
  readonly carta: string | null
}

/** Letters of a site that is drawn: it has a few thousand, and nobody may have a thousand sections drawn. */
const textosMaximos = 100_000

const deLaPagina = `select textos.cabe, case when textos.cabe then textos.content end as contenido,
  case when $2 then public.carta_del_sitio($1)::text end as carta,
  public.sucursales_del_sitio($1) as entregas,
  case when $3::text is not null then public.platillos_del_sitio($1, $3) -> 0 end as platillo,
  case when $4 then (select json_agg(b) from (
    select id, name, slug, phone, whatsapp, address, lat, lng, pagina, display_order from public.branches
    where company_id = $1 and is_active and pagina is not null order by display_order) b) end as sucursales
  from (select) una left join lateral (
    select content, length(content::text) <= ${textosMaximos} as cabe from public.company_content where company_id = $1
  ) textos on true`

/** Letters of a menu that goes along with the page: a longer one would keep the first view waiting. */
const cartaMaxima = 200_000

/** How long a page waits for its first view: with a longer wait it would be slower than without one. */
const pacienciaMs = 400

/** Letters of drawn pages that are kept. */
const recordadas = 50_000_000

/** Stands in a drawn page where the host goes. */
const cualquierHost = 'host.de.la.pagina.invalid'

/**
 * Draws a public page's first view into the start page. Whatever goes wrong, the client still draws the page by itself.
 */
export class PrimeraVista {
  readonly #base: Pick<BaseDatos, 'comoPersona'>
  /**
   * Drawn pages. Drawing takes the process some milliseconds, so it is done once for each state of a site, not for each
   * visitor, nor for each port that a visitor writes behind the host.
   */
  readonly #pintadas = new Map<string, { readonly de: string; readonly pagina: string }>()
  #letras = 0
  readonly #carpeta: string
  readonly #tiempo = new TiempoDeDibujo()
  readonly #pintor: ModuloDelCliente<Pintor>
  readonly #plataforma: ModuloDelCliente<PintorDePlataforma>

  constructor(base: Pick<BaseDatos, 'comoPersona'>, carpetaCliente: string) {
    this.#base = base
    this.#carpeta = carpetaCliente
    this.#pintor = new ModuloDelCliente(join(carpetaCliente, 'servidor/pintarPagina.mjs'))
    this.#plataforma = new ModuloDelCliente(join(carpetaCliente, 'servidor/pintarPlataforma.mjs'))
  }

  async vestir(rutaHtml: string, direccion: URL, quien?: string): Promise<Vestida | null> {
    if (direccion.searchParams.has('tenant')) return null
    try {
      const html = await readFile(rutaHtml, 'utf8')
      const plataforma = await this.#plataforma.leer()
      if (plataforma.esDePlataforma(direccion)) {
        return await this.#vestirPlataforma(html, direccion, plataforma)
      }
      if (sinVista.test(direccion.pathname)) return null
      const [pintor, empresa] = await Promise.all([this.#pintor.leer(), this.#leerEmpresa(direccion, quien)])
      if (!empresa) {
        if (sinNombre.test(direccion.hostname)) return null
        const pagina = await this.#recordar('sin restaurante', html, () => pintor.pintarSinRestaurante(html))
        return pagina === null ? null : { pagina, falta: true }
      }
      const servida = await this.#leerServida(empresa, direccion.pathname, quien)
      if (!servida) return null
      const lugar = pintor.lugarDe(direccion.pathname, servida)
      const pagina = await this.#recordar(
        `${empresa.id} ${lugar.ruta} ${lugar.falta}`,
        JSON.stringify([html, servida]),
        () => this.#tiempo.gastar(empresa.id, () => pintor.pintarPagina(html, lugar, servida)),
      )
      return pagina === null ? null : { pagina: conSuHost(pagina, direccion), falta: lugar.falta }
    } catch (causa) {
      // While the database is out of reach this happens to every visitor: the log would hold nothing else.
      if (causa instanceof BaseAusente) return null
      console.error(`The first view of ${direccion.host}${direccion.pathname} could not be drawn:`, causa)
      return null
    }
  }

  /** The page that was drawn `de` the same before, or a new one; null when it cannot be drawn now. */
  async #recordar(
    lugar: string,
    de: string,
    pintar: () => string | null | Promise<string | null>,
  ): Promise<string | null> {
    const huella = hash('sha256', de)
    const anterior = this.#pintadas.get(lugar)
    if (anterior?.de === huella) return anterior.pagina
    const dibujada = await pintar()
    if (dibujada === null) return null
    const pagina = await primeroLoDibujado(dibujada, this.#carpeta)
    this.#letras += pagina.length - (this.#pintadas.get(lugar)?.pagina.length ?? 0)
    if (this.#letras > recordadas) {
      this.#pintadas.clear()
      this.#letras = pagina.length
    }
    this.#pintadas.set(lugar, { de: huella, pagina })
    return pagina
  }

  async #vestirPlataforma(
    html: string,
    direccion: URL,
    { hayEnPlataforma, pintarPlataforma }: PintorDePlataforma,
  ): Promise<Vestida | null> {
    const falta = !hayEnPlataforma(direccion.pathname)
    // All that is missing shares one place: paths can be made up without end.
    const ruta = falta ? '/no-encontrada' : direccion.pathname
    const pagina = await this.#recordar(`plataforma ${ruta}`, html, () =>
      pintarPlataforma(html, ruta, `https://${cualquierHost}`),
    )
    return pagina === null ? null : { pagina: conSuHost(pagina, direccion), falta }
  }

  async #leerEmpresa({ host }: URL, quien: string | undefined): Promise<Servida['empresa'] | null> {
    const [fila] = await this.#base.comoPersona(visitante(quien), (tx) =>
      tx.consultar<{ empresa: Servida['empresa'] | null }>('select public.resolve_company($1) as empresa', [
        host,
      ]),
    )
    return fila?.empresa ?? null
  }

  async #leerServida(
    empresa: Servida['empresa'],
    ruta: string,
    quien: string | undefined,
  ): Promise<Servida | null> {
    const platillo = dePlatillo.exec(ruta)?.[1]
    const [fila] = await this.#base.comoPersona(visitante(quien, empresa.id), (tx) =>
      tx.consultar<DeLaPagina>(deLaPagina, [
        empresa.id,
        conCarta.test(ruta),
        platillo ? decodeURIComponent(platillo) : null,
        conSucursales.test(ruta),
      ]),
    )
    if (!fila || fila.cabe === false) return null
    const { contenido, carta, entregas, sucursales } = fila
    return {
      host: cualquierHost,
      empresa,
      contenido,
      entregas,
      ...(carta && carta.length < cartaMaxima && { carta: JSON.parse(carta) }),
      ...(platillo && { platillo: fila.platillo }),
      ...(sucursales ? { sucursales } : {}),
      momento: Math.floor(Date.now() / 60_000) * 60_000,
    }
  }
}

/** A visitor's rights, and his share of the database. */
function visitante(quien: string | undefined, empresa?: string): Identidad {
  return {
    rol: 'anon',
    reclamos: { role: 'anon' },
    cabeceras: empresa ? { 'x-tavrix-empresa': empresa } : {},
    metodo: 'GET',
    ruta: '/',
    quien,
    senal: AbortSignal.timeout(pacienciaMs),
  }
}

function conSuHost(pagina: string, { origin, host }: URL): string {
  return pagina.replaceAll(`https://${cualquierHost}`, () => origin).replaceAll(cualquierHost, () => host)
}
