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

/**
 * Removes the first view that the server drew into the page, once the client's own is whole. What somebody has typed or
 * chosen there goes on in the fields of the same name, and what he pressed in a form is pressed then: "sin nueces" must not
 * be lost on the way.
 */
export function quitarPrimeraVista(): void {
  const vista = document.getElementById(ID_PRIMERA_VISTA)
  if (!vista) return
  const enfocado = document.activeElement
  const campos = [...vista.querySelectorAll<HTMLInputElement>('input, textarea')]
  // The stylesheet goes by this mark: blocks that move into place would otherwise do so a second time.
  document.documentElement.dataset.yaPintada = ''
  vista.remove()
  for (const campo of campos) {
    const { name, type, value, checked } = campo
    const suyo = [...document.getElementsByName(name)].find(
      (otro) => type !== 'radio' || (otro as HTMLInputElement).value === value,
    ) as HTMLInputElement | undefined
    if (!suyo) continue
    if (type !== 'radio') escribirEn(suyo, value)
    else if (checked && !suyo.checked) suyo.click()
    if (campo === enfocado) suyo.focus({ preventScroll: true })
    if (campo.form && suyo.form) pulsarLoPulsado(campo.form, suyo.form)
  }
}

/** As a person does, so that a component which keeps the text itself hears of it. */
function escribirEn(campo: HTMLInputElement, texto: string): void {
  // The browser fills in a known password by itself, and tells no page of it before somebody touches that.
  if (!texto) return
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(campo), 'value')?.set?.call(campo, texto)
  campo.dispatchEvent(new Event('input', { bubbles: true }))
}

/** `index.html` has kept them waiting. */
function pulsarLoPulsado(pintado: HTMLFormElement, suyo: HTMLFormElement): void {
  const botones = suyo.querySelectorAll('button')
  for (const [lugar, boton] of pintado.querySelectorAll('button').entries()) {
    if (!boton.ariaBusy) continue
    boton.ariaBusy = null
    // Once the form has drawn what was typed.
    setTimeout(() => botones[lugar]?.click())
  }
}
