import { flushSync } from 'react-dom'

// The phone's back button closes what lies over the page, as people expect of it. Each layer has an entry of its own in
// the browser's history, a copy of the page's with the layer's height in it; `igualar` keeps as many as there are layers.

const capas: (() => void)[] = []
let atendido = false
/**
 * Whether the page was touched since the back button was pressed last. Browsers pass over all entries of a page that
 * has added one untouched: the next press would leave the page, and what it was asking there.
 */
let tocada = true
/** The path of the page on which the layers lie. */
let pagina = ''
/**
 * Set while the browser carries out a step that this module asked for. Navigation waits in `enEspera` meanwhile, or it
 * would be taken along. It waits no longer than `LIMITE_MS`: a page that was left in that moment and is shown again
 * never hears of the step.
 */
let moviendo: ReturnType<typeof setTimeout> | undefined
const LIMITE_MS = 1_000
const enEspera: (() => void)[] = []

const altura = (): number => history.state?.capa ?? 0

/** Adds a layer, on top or under all others, and gives what removes it. */
export function ponerCapa(pedirCierre: () => void, debajo = false): () => void {
  atenderHistorial()
  // A layer below all others stays open and asks first. For that a second entry has to be there beforehand.
  if (debajo) capas.unshift(pedirCierre, pedirCierre)
  else capas.push(pedirCierre)
  // Later, so that the layer is drawn first, and one that follows another takes over its entry.
  setTimeout(() => igualar())
  return () => {
    const lugar = capas.indexOf(pedirCierre)
    if (lugar >= 0) capas.splice(lugar, debajo ? 2 : 1)
    setTimeout(() => igualar())
  }
}

/** Leaves the page after all, once no layer is in the way. */
export function salirConAtras(): void {
  setTimeout(() => {
    igualar()
    cuandoLlegue(() => history.back())
  })
}

/**
 * To be called once, before the first page is drawn: a page that was reloaded under a dialog still has the dialog's
 * entry.
 */
export function atenderHistorial(): void {
  if (atendido) return
  atendido = true
  // Captured before the router hears of it, which would draw the whole page again for a step that led to the same one.
  addEventListener('popstate', alMoverse, { capture: true })
  for (const toque of ['pointerup', 'keydown'])
    addEventListener(toque, () => (tocada = true), { capture: true, passive: true })
  const { pushState, replaceState } = history
  history.pushState = (estado, _, url) =>
    // The next page replaces a layer's entry, which would otherwise be in the way back.
    cuandoLlegue(() => (altura() > 0 ? replaceState : pushState).call(history, estado, '', url))
  history.replaceState = (estado, _, url) => cuandoLlegue(() => replaceState.call(history, estado, '', url))
  empujar = (estado) => pushState.call(history, estado, '')
  reemplazar = (estado) => replaceState.call(history, estado, '')
  igualar()
}

let empujar: (estado: unknown) => void = () => {}
let reemplazar = empujar

function cuandoLlegue(tarea: () => void): void {
  if (moviendo) enEspera.push(tarea)
  else tarea()
}

/** `delante` are the entries that somebody has just gone back over. */
function igualar(delante = 0): void {
  if (moviendo) return
  const faltan = capas.length - altura()
  if (faltan < 0) mover(faltan)
  else if (faltan > 0 && delante > 0) mover(Math.min(faltan, delante))
  else
    while (altura() < capas.length && (tocada || altura() === 0))
      empujar({ ...history.state, capa: altura() + 1 })
  pagina = location.pathname
}

function mover(pasos: number): void {
  moviendo = setTimeout(llegar, LIMITE_MS)
  const { navigation } = window as { readonly navigation?: Navigation }
  if (navigation) irPorClave(navigation, pasos)
  else history.go(pasos)
}

/**
 * A number of steps is counted from where the browser is. It would lead out of the page when a slow step is asked for
 * again, and when the page was reloaded while it added entries: the page then finds itself on the last of them, but the
 * browser is still below. A key leads to its entry or nowhere.
 */
function irPorClave(navigation: Navigation, pasos: number): void {
  const destino = navigation.entries()[(navigation.currentEntry?.index ?? 0) + pasos]
  const { committed, finished } = navigation.traverseTo(destino?.key ?? '')
  finished?.catch(() => {})
  committed?.catch((causa: DOMException) => {
    // Any other cause is a step that came between, of which the page hears by itself.
    if (causa.name !== 'InvalidStateError') return
    const { capa: _, ...estado } = history.state ?? {}
    reemplazar(estado)
    llegar()
  })
}

const llegar = () => dispatchEvent(new PopStateEvent('popstate'))

function alMoverse(evento: PopStateEvent): void {
  let delante = 0
  if (moviendo) {
    clearTimeout(moviendo)
    moviendo = undefined
    // The router hears of the step only when somebody waits to navigate.
    if (enEspera.length === 0) evento.stopImmediatePropagation()
    for (const tarea of enEspera.splice(0)) tarea()
  } else if (capas.length > altura()) {
    // With several steps at once the person has left the page, and its layers go along with it.
    if (location.pathname !== pagina) return
    evento.stopImmediatePropagation()
    tocada = false
    delante = capas.length - altura()
    // Closes the top layer at once. If it closes, its entry stays behind; if it stays open, `igualar` goes back to its
    // entry for the next press.
    flushSync(() => capas.at(-1)?.())
  }
  igualar(delante)
}
