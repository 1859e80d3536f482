import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BaseDatos } from '../database/base.ts'
import { BaseAusente } from '../database/errores.ts'
import { hojaDeFuentes } from '../fuentes/hojaDeFuentes.ts'
import { ModuloDelCliente } from './ModuloDelCliente.ts'
import { TiempoDeDibujo } from './TiempoDeDibujo.ts'

/** What the built client offers for the server: the page with what it will ask for first, and its first view. */
interface Pintor {
  readonly pintarPagina: (html: string, ruta: string, servida: Servida) => string
  /** Names the pages that differ in it; all others have the empty name. */
  readonly paginaPropia: (ruta: string) => string
}

interface Servida {
  readonly host: string
  readonly empresa: { readonly id: string }
  readonly contenido: unknown
  readonly carta?: unknown
  readonly entregas: unknown
  readonly platillo?: { readonly id: string }
  readonly sucursales?: readonly ConNombre[]
  readonly momento: number
}

/** The same for the platform's own site. */
interface PintorDePlataforma {
  readonly esDePlataforma: (direccion: URL) => boolean
  readonly hayEnPlataforma: (ruta: string) => boolean
  /** Null for the application's own paths. */
  readonly pintarPlataforma: (html: string, ruta: string, origen: string) => Promise<string | null>
}

/** The paths that are no public page of a restaurant, on which there is nothing that the server could draw. */
const sinVista = /^\/(pos|registro|restablecer|plataforma|seguir|p)(\/|$)/

/** The pages that begin with the menu, or with a part of it. */
const conCarta = /^\/(menu)?$/

/** The page of one dish, by its name in the address. */
const dePlatillo = /^\/producto\/([\w-]+)$/

/** The list of branches, and the page of each. */
const conSucursales = /^\/sucursales(?:\/[\w-]+\/([\w-]+))?$/

/** By this the address of its page names a row. */
interface ConNombre {
  readonly slug: string
}

interface DeLaPagina extends Pick<Servida, 'contenido' | 'entregas'> {
  readonly cabe: boolean | null
  readonly carta: string | null
  readonly platillo: { readonly id: string } | null
  readonly sucursales: readonly ConNombre[] | null
}

/** Letters of a site that is drawn: it has a few thousand, and nobody may have a thousand sections drawn. */
const textosMaximos = 100_000

const deLaPagina = `select textos.cabe, case when textos.cabe then textos.content end as contenido,
  case when $2 then public.carta_del_sitio($1)::text end as carta,
  public.sucursales_del_sitio($1) as entregas,
  (select to_json(p) from (select id, slug, name, description from public.products
    where company_id = $1 and available and not internal_only and (slug = $3 or id::text = $3) limit 1) p) as platillo,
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

const recordadas = 500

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
  readonly #tiempo = new TiempoDeDibujo()
  readonly #pintor: ModuloDelCliente<Pintor>
  readonly #plataforma: ModuloDelCliente<PintorDePlataforma>

  constructor(base: Pick<BaseDatos, 'comoPersona'>, carpetaCliente: string) {
    this.#base = base
    this.#pintor = new ModuloDelCliente(join(carpetaCliente, 'servidor/pintarPagina.mjs'))
    this.#plataforma = new ModuloDelCliente(join(carpetaCliente, 'servidor/pintarPlataforma.mjs'))
  }

  async vestir(rutaHtml: string, direccion: URL, quien?: string): Promise<string | null> {
    if (direccion.searchParams.has('tenant')) return null
    try {
      const html = await readFile(rutaHtml, 'utf8')
      const plataforma = await this.#plataforma.leer()
      if (plataforma.esDePlataforma(direccion)) {
        return await this.#vestirPlataforma(html, direccion, plataforma)
      }
      if (sinVista.test(direccion.pathname)) return null
      const [pintor, servida] = await Promise.all([this.#pintor.leer(), this.#leerServida(direccion, quien)])
      if (!servida) return null
      const de = JSON.stringify([html, servida])
      const { empresa, platillo, sucursales } = servida
      // Only pages that exist have a place of their own.
      const sucursal = sucursales?.find(({ slug }) => slug === conSucursales.exec(direccion.pathname)?.[1])
      const lugar = [empresa.id, pintor.paginaPropia(direccion.pathname), platillo?.id, sucursal?.slug].join(
        ' ',
      )
      let pintada = this.#pintadas.get(lugar)
      if (pintada?.de !== de) {
        const dibujada = this.#tiempo.gastar(empresa.id, () =>
          pintor.pintarPagina(html, direccion.pathname, servida),
        )
        if (dibujada === null) return null
        pintada = { de, pagina: await incluirFuentes(dibujada) }
        if (this.#pintadas.size >= recordadas) this.#pintadas.clear()
        this.#pintadas.set(lugar, pintada)
      }
      return conSuHost(pintada.pagina, direccion)
    } catch (causa) {
      // While the database is out of reach this happens to every visitor: the log would hold nothing else.
      if (causa instanceof BaseAusente) return null
      console.error(`The first view of ${direccion.host}${direccion.pathname} could not be drawn:`, causa)
      return null
    }
  }

  /** Whether the address is one of the platform's host at which nothing stands. */
  async falta(direccion: URL): Promise<boolean> {
    // Without the built module nobody knows: the page itself says it then.
    const plataforma = await this.#plataforma.leer().catch(() => null)
    return !!plataforma?.esDePlataforma(direccion) && !plataforma.hayEnPlataforma(direccion.pathname)
  }

  async #vestirPlataforma(
    html: string,
    direccion: URL,
    { hayEnPlataforma, pintarPlataforma }: PintorDePlataforma,
  ): Promise<string | null> {
    // All that is missing shares one place: paths can be made up without end.
    const ruta = hayEnPlataforma(direccion.pathname) ? direccion.pathname : '/no-encontrada'
    const lugar = `plataforma ${ruta}`
    let pintada = this.#pintadas.get(lugar)
    if (pintada?.de !== html) {
      const pagina = await pintarPlataforma(html, ruta, `https://${cualquierHost}`)
      if (pagina === null) return null
      pintada = { de: html, pagina }
      this.#pintadas.set(lugar, pintada)
    }
    return conSuHost(pintada.pagina, direccion)
  }

  /** Reads the restaurant with a visitor's rights, and within the visitors' share of the database. */
  async #leerServida({ host, pathname }: URL, quien: string | undefined): Promise<Servida | null> {
    const visitante = (cabeceras: Readonly<Record<string, string>>) =>
      ({
        rol: 'anon',
        reclamos: { role: 'anon' },
        cabeceras,
        metodo: 'GET',
        ruta: '/',
        quien,
        senal: AbortSignal.timeout(pacienciaMs),
      }) as const
    const empresa = await this.#base.comoPersona(visitante({}), async (tx) => {
      const [fila] = await tx.consultar<{ empresa: { id: string } | null }>(
        'select public.resolve_company($1) as empresa',
        [host],
      )
      return fila?.empresa
    })
    if (!empresa) return null
    const { cabe, contenido, carta, entregas, platillo, sucursales } = await this.#base.comoPersona(
      visitante({ 'x-tavrix-empresa': empresa.id }),
      async (tx) => {
        const [fila] = await tx.consultar<Partial<DeLaPagina>>(deLaPagina, [
          empresa.id,
          conCarta.test(pathname),
          dePlatillo.exec(pathname)?.[1] ?? null,
          conSucursales.test(pathname),
        ])
        return fila ?? {}
      },
    )
    if (cabe === false) return null
    return {
      host: cualquierHost,
      empresa,
      contenido: contenido ?? null,
      entregas,
      ...(carta && carta.length < cartaMaxima && { carta: JSON.parse(carta) }),
      ...(platillo && { platillo }),
      ...(sucursales && { sucursales }),
      momento: Math.floor(Date.now() / 60_000) * 60_000,
    }
  }
}

function conSuHost(pagina: string, { origin, host }: URL): string {
  return pagina.replaceAll(`https://${cualquierHost}`, () => origin).replaceAll(cualquierHost, () => host)
}

/** Writes the rules of the site's fonts into the page: a stylesheet of their own would be one more wait before the text. */
async function incluirFuentes(pagina: string): Promise<string> {
  const enlace = /<link rel="stylesheet" data-hoja="([^"]+)" href="\/fuentes\/css2\?([^"]+)">/g
  const hojas = await Promise.all(
    [...pagina.matchAll(enlace)].map(([, , consulta]) => hojaDeFuentes(new URLSearchParams(consulta))),
  )
  return pagina.replace(enlace, (_, hoja) => {
    const reglas = hojas.shift() ?? ''
    // Known only once the styles are there, a font would come after the text that it moves.
    const primeras = new Map(
      [
        ...reglas.matchAll(
          /font-family: "([^"]+)"; font-style: normal;[^}]*?url\(([^)]*-latin-(?!ext)[^)]*)\)/g,
        ),
      ]
        .reverse()
        .map(([, familia, archivo]) => [familia, archivo]),
    )
    const pedidas = [...primeras.values()].map(
      (archivo) => `<link rel="preload" as="font" type="font/woff2" crossorigin href="${archivo}">`,
    )
    return `${pedidas.join('')}<style data-hoja="${hoja}">${reglas}</style>`
  })
}
