/*
 * Passes the device's positions to one callback and its failures to another, through a plug-in in
 * the phone app and through the browser's geolocation elsewhere. Both ways sort failures with
 * esPermisoDenegado and end in the same kind of object. The caller has to keep that object, since
 * the id needed to end the watch is known only inside it.
 */
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { isNative } from '@/core/movil/appMovil.ts'

interface FalloDeRastreo {
  /** The person, or the device for them, does not allow it. */
  readonly denegado: boolean
  readonly mensaje: string
}

export interface Rastreo {
  stop(): Promise<void>
}

type AlMoverse = (lat: number, lng: number) => void
type AlFallar = (fallo: FalloDeRastreo) => void

const PLAZO_POR_POSICION_MS = 15_000
const METROS_ENTRE_POSICIONES = 15
const PERMISO_DENEGADO = 1

/** Follows the device until it is stopped. In the phone app also while the driver looks at the map in another one. */
export function iniciarRastreo(alMoverse: AlMoverse, alFallar: AlFallar): Promise<Rastreo> {
  return isNative ? rastrearEnApp(alMoverse, alFallar) : rastrearEnPagina(alMoverse, alFallar)
}

/**
 * The plug-in names a refusal and the browser numbers it; where neither code fits, the words of
 * the message decide, in English or Spanish. Null and undefined count as an error without code or
 * message, which gives false.
 */
export function esPermisoDenegado(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { readonly code?: unknown; readonly message?: unknown }
  return (
    code === 'NOT_AUTHORIZED' ||
    code === PERMISO_DENEGADO ||
    /denied|denegad|permission|permiso/i.test(String(message ?? ''))
  )
}

async function rastrearEnApp(alMoverse: AlMoverse, alFallar: AlFallar): Promise<Rastreo> {
  const { ubicacion } = await import('@/core/movil/complementos.ts')
  const id = await ubicacion.addWatcher(
    {
      backgroundTitle: `${nombreEmpresa('Tavrix')} Repartidor · en ruta`,
      backgroundMessage: 'Compartiendo tu ubicación con el cliente',
      requestPermissions: true,
      stale: false,
      distanceFilter: METROS_ENTRE_POSICIONES,
    },
    (posicion, error) => {
      if (posicion) alMoverse(posicion.latitude, posicion.longitude)
      if (!error) return
      console.error('background-geolocation', error)
      alFallar({ denegado: esPermisoDenegado(error), mensaje: error.message || 'Sin ubicación' })
    },
  )
  return {
    // A failed removal is swallowed, so whoever stops the tracking needs no error handling of his
    // own.
    stop: () => ubicacion.removeWatcher({ id }).catch(() => {}),
  }
}

async function rastrearEnPagina(alMoverse: AlMoverse, alFallar: AlFallar): Promise<Rastreo> {
  const id = navigator.geolocation.watchPosition(
    ({ coords }) => alMoverse(coords.latitude, coords.longitude),
    (error) => alFallar({ denegado: esPermisoDenegado(error), mensaje: error.message || 'Sin ubicación' }),
    { enableHighAccuracy: true, timeout: PLAZO_POR_POSICION_MS },
  )
  return {
    async stop() {
      navigator.geolocation.clearWatch(id)
    },
  }
}
