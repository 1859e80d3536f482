import type { Punto } from '@/core/empresa/sucursalActual.ts'

const LIMITE_MS = 10_000
/** The device's own limit begins once the person has allowed it, and some browsers never tell of a question left open. */
const LIMITE_CON_PERMISO_MS = 60_000

/** Near enough to tell which branch is the nearest, and known at once where somebody has asked lately. */
const APROXIMADA = { enableHighAccuracy: false, maximumAge: 300_000 }
const EXACTA = { enableHighAccuracy: true, maximumAge: 0 }

/** Where the device is now; null where it does not know, does not say or is not allowed to. */
export function pedirUbicacion({ aproximada = false } = {}): Promise<Punto | null> {
  return new Promise((responder) => {
    if (!navigator.geolocation) return responder(null)
    const reloj = setTimeout(responder, LIMITE_CON_PERMISO_MS, null)
    const terminar = (punto: Punto | null) => {
      clearTimeout(reloj)
      responder(punto)
    }
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => terminar({ lat: coords.latitude, lng: coords.longitude }),
      () => terminar(null),
      { ...(aproximada ? APROXIMADA : EXACTA), timeout: LIMITE_MS },
    )
  })
}
