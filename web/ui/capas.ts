import { flushSync } from 'react-dom'

// The phone's back button closes what lies over the page, as people expect of it. Each layer has an entry of its own in
// the browser's history, a copy of the page's with the layer's height in it; `igualar` keeps as many as there are layers.

const capas: (() => void)[] = []
let atendido = false
/** Where the layers lie. */
let pagina = ''
/**
 * Own steps back take the browser a moment. Whoever navigates meanwhile waits, or would be taken back along; but not for
 * ever, as a page that was left in that moment and is shown again would make him.
 */
let retirando: ReturnType<typeof setTimeout> | undefined
const LIMITE_MS = 1_000
const enEspera: (() => void)[] = []

const altura = (): number => history.state?.capa ?? 0

/** Adds a layer, on top or under all others, and gives what removes it. */
export function ponerCapa(pedirCierre: () => void, debajo = false): () => void {
  atenderHistorial()
  if (debajo) capas.unshift(pedirCierre)
  else capas.push(pedirCierre)
  // The layer is to be seen first, and one that follows another takes over its entry.
  setTimeout(igualar)
  return () => {
    const lugar = capas.indexOf(pedirCierre)
    if (lugar >= 0) capas.splice(lugar, 1)
    setTimeout(igualar)
  }
}

/** Leaves the page after all, once no layer is in the way. */
export function salirConAtras(): void {
  setTimeout(() => {
    igualar()
    cuandoLlegue(() => history.back())
  })
}

/** Once, before the first page: one that was reloaded under a dialog has its entry still. */
export function atenderHistorial(): void {
  if (atendido) return
  atendido = true
  // Captured, so that the router does not draw the whole page again for a step that led to the same one.
  addEventListener('popstate', alMoverse, { capture: true })
  const { pushState, replaceState } = history
  history.pushState = (estado, _, url) =>
    // The next page takes the place of a layer, which else would be in the way back from it.
    cuandoLlegue(() => (altura() > 0 ? replaceState : pushState).call(history, estado, '', url))
  history.replaceState = (estado, _, url) => cuandoLlegue(() => replaceState.call(history, estado, '', url))
  empujar = (estado) => pushState.call(history, estado, '')
  igualar()
}

let empujar: (estado: unknown) => void = () => {}

function cuandoLlegue(tarea: () => void): void {
  if (retirando) enEspera.push(tarea)
  else tarea()
}

function igualar(): void {
  if (retirando) return
  const sobran = altura() - capas.length
  if (sobran > 0) {
    retirando = setTimeout(() => dispatchEvent(new PopStateEvent('popstate')), LIMITE_MS)
    history.go(-sobran)
  }
  while (altura() < capas.length) empujar({ ...history.state, capa: altura() + 1 })
  pagina = location.pathname
}

function alMoverse(evento: PopStateEvent): void {
  if (retirando) {
    clearTimeout(retirando)
    retirando = undefined
    // Where somebody navigates, the router learns of it from this event.
    if (enEspera.length === 0) evento.stopImmediatePropagation()
    for (const tarea of enEspera.splice(0)) tarea()
  } else if (capas.length > altura()) {
    // With several steps at once the person has left the page, and its layers go along.
    if (location.pathname !== pagina) return
    evento.stopImmediatePropagation()
    // Closed at once, the layer needs no new entry. One that stays gets it for the next press.
    flushSync(() => capas.at(-1)?.())
  }
  igualar()
}
