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
  /** The start page with that page's name alone: nothing of it takes long. */
  readonly nombrarPagina: (html: string, lugar: Lugar, servida: Servida) => string
  /** Where staff sign in under the platform's own address. */
  readonly pintarEntrada: (html: string) => string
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
  /** The beginning of a menu that is too long to go along: it is drawn, and the client asks for all of it. */
  readonly principio?: unknown
  readonly entregas: unknown
  readonly platillo?: unknown
  readonly sucursales?: unknown
  readonly club?: unknown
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

/** Where the staff sign in, also under an address that belongs to no restaurant. */
const deEntrada = /^\/pos\/?$/i

/** The other paths that are no public page of a restaurant, on which there is nothing that the server could draw. */
const sinVista = /^\/(pos\/.|(plataforma|cocina)(\/|$))/i

/** Those that only their visitor's browser can draw; whoever shows the link asks what it is called. */
const soloNombre = /^\/(restablecer|seguir|p)(\/|$)/i

/** A machine's own names: a client built for a single restaurant shows it there, and no host tells which. */
const sinNombre = /^(localhost|127\.0\.0\.1|\[::1\]|0\.0\.0\.0)$/

/** The pages that begin with the menu, or with a part of it. */
const conCarta = /^\/(menu|promociones)?\/?$/i

const delMenu = /^\/menu\/?$/i

/** The page of one dish, by its name in the address. */
const dePlatillo = /^\/producto\/([^/]+)\/?$/i

/** The list of branches, and the page of each. */
const conSucursales = /^\/sucursales(\/|$)/i

/** The page that explains the loyalty club. */
const conClub = /^\/club\/?$/i

interface DeLaPagina extends Pick<Servida, 'contenido' | 'entregas' | 'platillo' | 'sucursales' | 'club'> {
  /** Whether the site's texts are short enough to be drawn. Those by which its pages are called come in any case. */
  readonly cabe: boolean
  readonly carta: string | null
}

/** Letters of a site that is drawn: it has a few thousand, and nobody may have a thousand sections drawn. */
const textosMaximos = 100_000

const deLaPagina = `select textos.cabe is not false as cabe,
  case when textos.cabe then textos.content when textos.cabe is false then json_build_object('seo', textos.content -> 'seo')
  end as contenido,
  case when $2 then public.carta_del_sitio($1)::text end as carta,
  public.sucursales_del_sitio($1) as entregas,
  case when $3::text is not null then public.platillos_del_sitio($1, $3) -> 0 end as platillo,
  case when $4 then (select json_agg(b) from (
    select id, name, slug, phone, whatsapp, address, lat, lng, pagina, display_order from public.branches
    where company_id = $1 and is_active and pagina is not null order by display_order) b) end as sucursales,
  case when $5 then (select to_json(k) from public.club_config k where k.company_id = $1) end as club
  from (select) una left join lateral (
    select content, length(content::text) <= ${textosMaximos} as cabe from public.company_content where company_id = $1
  ) textos on true`

/** Letters of a menu that goes along with the page: a longer one would keep the client waiting. */
const cartaMaxima = 200_000

/** Dishes that are drawn of a longer one: nobody gets past them before the client has the others. */
const platillosDelPrincipio = 100

interface Carta {
  readonly categorias: readonly { readonly id: string }[]
  readonly platillos: readonly { readonly category_id: string }[]
}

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
        return deEntrada.test(direccion.pathname)
          ? await this.#vestirEntrada(html)
          : await this.#vestirPlataforma(html, direccion, plataforma)
      }
      if (sinVista.test(direccion.pathname)) return null
      const [pintor, empresa] = await Promise.all([this.#pintor.leer(), this.#leerEmpresa(direccion, quien)])
      if (!empresa) {
        if (sinNombre.test(direccion.hostname) || deEntrada.test(direccion.pathname)) return null
        const pagina = await this.#recordar('sin restaurante', html, () => pintor.pintarSinRestaurante(html))
        return pagina === null ? null : { pagina, falta: true }
      }
      const { cabe, servida } = await this.#leerServida(empresa, direccion.pathname, quien)
      const lugar = pintor.lugarDe(direccion.pathname, servida)
      const dibujada =
        cabe && !soloNombre.test(direccion.pathname)
          ? await this.#recordar(
              `${empresa.id} ${lugar.ruta} ${lugar.falta}`,
              JSON.stringify([html, servida]),
              () => this.#tiempo.gastar(empresa.id, () => pintor.pintarPagina(html, lugar, servida)),
            )
          : null
      const pagina = dibujada ?? pintor.nombrarPagina(html, lugar, servida)
      return { pagina: conSuHost(pagina, direccion), falta: lugar.falta }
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

  async #vestirEntrada(html: string): Promise<Vestida | null> {
    const pintor = await this.#pintor.leer()
    const pagina = await this.#recordar('entrada', html, () => pintor.pintarEntrada(html))
    return pagina === null ? null : { pagina, falta: false }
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
  ): Promise<{ readonly cabe: boolean; readonly servida: Servida }> {
    const platillo = dePlatillo.exec(ruta)?.[1]
    const [fila] = await this.#base.comoPersona(visitante(quien, empresa.id), (tx) =>
      tx.consultar<DeLaPagina>(deLaPagina, [
        empresa.id,
        conCarta.test(ruta),
        platillo ? descifrar(platillo) : null,
        conSucursales.test(ruta),
        conClub.test(ruta),
      ]),
    )
    if (!fila) throw new Error('The database gave no row of the page')
    const { cabe, contenido, carta, entregas, sucursales, club } = fila
    const servida = {
      host: cualquierHost,
      empresa,
      contenido,
      entregas,
      ...(carta && cartaPara(ruta, carta)),
      ...(platillo && { platillo: fila.platillo }),
      ...(sucursales ? { sucursales } : {}),
      ...(conClub.test(ruta) && { club }),
      momento: Math.floor(Date.now() / 60_000) * 60_000,
    }
    return { cabe, servida }
  }
}

/** The menu, or where it is too long the dishes with which its own page begins. */
function cartaPara(ruta: string, texto: string): Pick<Servida, 'carta' | 'principio'> {
  if (texto.length < cartaMaxima) return { carta: JSON.parse(texto) }
  if (!delMenu.test(ruta)) return {}
  const carta: Carta = JSON.parse(texto)
  const lugares = new Map(carta.categorias.map(({ id }, lugar) => [id, lugar]))
  const lugarDe = ({ category_id }: Carta['platillos'][number]) => lugares.get(category_id) ?? 0
  const platillos = carta.platillos.toSorted((uno, otro) => lugarDe(uno) - lugarDe(otro))
  return { principio: { ...carta, platillos: platillos.slice(0, platillosDelPrincipio) } }
}

/** What cannot be read names no dish. */
function descifrar(parte: string): string {
  try {
    return decodeURIComponent(parte)
  } catch {
    return parte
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
