import { esPantallaLocalUrl } from './esPantallaLocalUrl.ts'
import { mismoOrigen } from './mismoOrigen.ts'

export interface LugaresDeLaVentana {
  readonly origen: string | null
  readonly pantallas: readonly string[]
}

/** Whether the window may go there: to the restaurant it belongs to, or to one of the app's own screens. */
export function navegacionPermitida(url: string, { origen, pantallas }: LugaresDeLaVentana): boolean {
  return mismoOrigen(url, origen) || esPantallaLocalUrl(url, pantallas)
}
