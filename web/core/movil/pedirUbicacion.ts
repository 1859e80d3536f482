import type { Punto } from '@/core/empresa/sucursalActual.ts'

/** The device's own limit begins once the person has allowed it, and some browsers never tell of a question left open. */
const LIMITE_CON_PERMISO_MS = 60_000

/** Near enough to tell which branch is the nearest, and known at once where somebody has asked lately. */
const APROXIMADA = { enableHighAccuracy: false, maximumAge: 300_000 }
const EXACTA = { enableHighAccuracy: true, maximumAge: 0 }

/** What the browser calls it when no place was found in time. */
const SIN_TIEMPO = 3

interface PeticionDeUbicacion {
  readonly aproximada?: boolean
  readonly limiteMs?: number
  /** Gets the browser's number for why there is no place. */
  readonly alFallar?: (codigo: number) => void
}

interface Lugar extends Punto {
  /** By how many metres it may be wrong: without GPS, kilometres. */
  readonly margen: number
}

/** Where the device is now; null where it does not know, does not say or is not allowed to. */
export function pedirUbicacion({
  aproximada = false,
  limiteMs = 10_000,
  alFallar,
}: PeticionDeUbicacion = {}): Promise<Lugar | null> {
  return new Promise((responder) => {
    if (!navigator.geolocation) return responder(null)
    const terminar = (punto: Lugar | null) => {
      clearTimeout(reloj)
      responder(punto)
    }
    const fallar = (codigo: number) => {
      alFallar?.(codigo)
      terminar(null)
    }
    const reloj = setTimeout(fallar, LIMITE_CON_PERMISO_MS, SIN_TIEMPO)
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => terminar({ lat: coords.latitude, lng: coords.longitude, margen: coords.accuracy }),
      ({ code }) => fallar(code),
      { ...(aproximada ? APROXIMADA : EXACTA), timeout: limiteMs },
    )
  })
}
