import { useEffect, useEffectEvent } from 'react'

/** What lies over the page, one above the other, each with an entry of its own in the browser's history. */
const capas: (() => void)[] = []
/** Steps back that were not the person's. */
let propios = 0

/**
 * Gives the phone's back button to what lies over the page, as people expect of it: otherwise it would leave the page
 * and take along what was typed. To be called in a component that comes and goes with that layer.
 */
export function useCerrarConAtras(pedirCierre: () => unknown): void {
  const alVolver = useEffectEvent(pedirCierre)
  useEffect(() => {
    const cerrar = () => void alVolver()
    // Added again, it is still one listener.
    addEventListener('popstate', volver)
    const altura = capas.push(cerrar)
    // It takes the browser a while, and the layer is to be seen first.
    const turno = setTimeout(() => apilar(altura))
    return () => {
      clearTimeout(turno)
      capas.splice(capas.indexOf(cerrar), 1)
      // Where the layer goes because of another page, that one takes its entry right after. A step back would then lead
      // from the sign-in, for one, to a page that nobody may see.
      setTimeout(() => quitar(altura))
    }
  }, [])
}

function apilar(altura: number): void {
  // Left by the layer that this one follows.
  if (history.state?.capa === altura) return
  history.pushState({ ...history.state, capa: altura }, '')
}

function quitar(altura: number): void {
  if (history.state?.capa !== altura || capas.length >= altura) return
  propios++
  history.back()
}

function volver(): void {
  if (propios > 0) {
    propios--
    return
  }
  const cerrar = capas.at(-1)
  if (!cerrar) return
  // The layer may stay, and is then there for the next press.
  apilar(capas.length)
  cerrar()
}
