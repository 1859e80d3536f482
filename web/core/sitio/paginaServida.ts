/**
 * What the server knew when it answered with this page. A host for static files knows nothing: then the page asks by
 * itself, and nothing is drawn before.
 */
export interface PaginaServida {
  /** The host that was asked. On a developer's machine `?tenant=` may show another restaurant. */
  readonly host: string
  /** The answer of `resolve_company`. */
  readonly empresa: { readonly id: string }
  /** The document of `company_content`; null where the restaurant has none. */
  readonly contenido: unknown
  /** The menu with what stands around it (`carta_del_sitio`), on the pages that begin with it. */
  readonly carta?: unknown
  /** The menu is too long to go along: only its first dishes are drawn, and stay until the client has read all of it. */
  readonly soloPrincipio?: boolean
  /** The branches at work with their terms, as the menu has them too: the ribbon on top of every page tells of them. */
  readonly entregas?: unknown
  /** On a dish's page the dish, as in the menu; null where its address names none that is sold. */
  readonly platillo?: unknown
  /** The rows of the branches that have a page, on those pages. */
  readonly sucursales?: unknown
  /** On the club's page its rules; null for a restaurant that has changed none. */
  readonly club?: unknown
  /** When all this was read: a browser may show an old page again. */
  readonly momento: number
}

export const ID_DATOS = 'pagina-servida'
export const ID_PRIMERA_VISTA = 'primera-vista'

let leida: PaginaServida | null | undefined
/** The path that was asked for: what the page brought for its own address holds for no other one. */
let rutaServida = ''

export function paginaServida(): PaginaServida | null {
  if (leida === undefined) {
    const texto = globalThis.document?.getElementById(ID_DATOS)?.textContent
    fijarPaginaServida(texto ? (JSON.parse(texto) as PaginaServida) : null, globalThis.location?.pathname)
  }
  return leida ?? null
}

/** Lets the server draw with what it sends along, by the same hooks that read it in the browser. */
export function fijarPaginaServida(pagina: PaginaServida | null, ruta = ''): void {
  leida = pagina
  rutaServida = ruta
}

export function paginaServidaDe(empresa: string): PaginaServida | null {
  const servida = paginaServida()
  return servida?.empresa.id === empresa ? servida : null
}

/** The dish that came with its own page; undefined on all others. */
export function platilloServido(empresa: string, ruta: string): unknown {
  return ruta === rutaServida ? paginaServidaDe(empresa)?.platillo : undefined
}

/** Whether the page is seen as the server drew it: while it is being drawn there, and until the client has done so. */
export function hayPrimeraVista(): boolean {
  return !globalThis.document || document.getElementById(ID_PRIMERA_VISTA) !== null
}
