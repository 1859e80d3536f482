import type { Cascaron, Reglas } from '../cascaron/Cascaron.ts'
import { mismoOrigen } from '../seguridad/mismoOrigen.ts'
import { navegacionPermitida } from '../seguridad/navegacionPermitida.ts'
import { urlExternaPermitida } from '../seguridad/urlExternaPermitida.ts'

interface Lugares {
  readonly currentOrigin: () => string | null
  readonly pantallas: readonly string[]
  readonly abrirFuera: Cascaron['abrirFuera']
}

/** Where pages may go, in the app's window and in those that they open. Links to elsewhere open in the browser. */
export function reglasDePaginas({
  currentOrigin,
  pantallas,
  abrirFuera,
}: Lugares): Pick<Reglas, 'ventanaNueva' | 'navegacion' | 'redireccion'> {
  const puedeIr = (url: string) => navegacionPermitida(url, { origen: currentOrigin(), pantallas })
  const sacar = (url: string): false => {
    // A failure needs no message: whoever clicked sees that nothing opened.
    if (urlExternaPermitida(url)) abrirFuera(url).catch(() => {})
    return false
  }
  return {
    // An empty window belongs to the page that opens it, and is how the point of sale prints without a ticket printer.
    ventanaNueva: (url, quienAbre) =>
      mismoOrigen(url === 'about:blank' ? quienAbre : url, currentOrigin()) || sacar(url),
    navegacion: (url) => puedeIr(url) || sacar(url),
    redireccion(url) {
      if (puedeIr(url)) return true
      console.warn(`[caja] Redirección bloqueada: ${url}`)
      return false
    },
  }
}
