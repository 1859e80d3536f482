/*
 * Builds the rules that decide whether a sender is obeyed. A sender must first be the main frame
 * of the app's window; only then is its address judged, against the current origin, the local
 * screens or both. Window and origin are asked for at every message, so a change of either counts
 * without building the rules anew.
 */
import type { Remitente, Ventana } from '../cascaron/Cascaron.ts'
import { esPantallaLocalUrl } from '../seguridad/esPantallaLocalUrl.ts'
import { mismoOrigen } from '../seguridad/mismoOrigen.ts'

export type ReglaDeRemitente = (remitente: Remitente) => boolean

interface Lugares {
  readonly ventana: () => Ventana | null
  readonly currentOrigin: () => string | null
  readonly pantallas: readonly string[]
}

/** Whose messages are obeyed: only ever the page itself in the app's own window, never a frame or an opened window. */
export function reglasDeRemitente({ ventana, currentOrigin, pantallas }: Lugares) {
  // Without the null check, a sender with no window would match while the app has none either.
  const enLaVentana =
    (regla: (url: string) => boolean): ReglaDeRemitente =>
    (remitente) =>
      remitente.ventana !== null &&
      remitente.ventana === ventana() &&
      remitente.esMarcoPrincipal &&
      regla(remitente.url)
  const esPantalla = (url: string) => esPantallaLocalUrl(url, pantallas)
  return {
    esPosDelRestaurante: enLaVentana((url) => {
      // An address that cannot be parsed gives undefined here, which equals no origin.
      const origen = currentOrigin()
      return origen !== null && URL.parse(url)?.origin === origen
    }),
    esVentanaDeLaCaja: enLaVentana((url) => mismoOrigen(url, currentOrigin()) || esPantalla(url)),
    esPantallaLocal: enLaVentana(esPantalla),
  }
}
