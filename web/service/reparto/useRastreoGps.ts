import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { EnviadorUbicacion, type PuntoRegistrado } from '@/service/reparto/EnviadorUbicacion.ts'
import { esPermisoDenegado, iniciarRastreo, type Rastreo } from '@/service/reparto/iniciarRastreo.ts'

export const PLAZO_PRIMERA_UBICACION_MS = 30_000
const INTERVALO_REINTENTO_UBICACION_MS = 5_000

const SIN_PERMISO =
  'Sin permiso de ubicación: el cliente no te ve en el mapa. Actívalo en Ajustes → Ubicación.'
const SIN_POSICION = 'No se obtiene tu ubicación. Revisa que el GPS esté encendido.'
const SIN_GPS = 'No se pudo encender el GPS en este dispositivo.'

export interface EstadoGps {
  /** Off while nothing is on its way; searching until the first position. */
  readonly gps: 'apagado' | 'buscando' | 'ok' | 'denegado' | 'error'
  /** What the driver can do about it. */
  readonly gpsMensaje: string | null
}

const APAGADO: EstadoGps = { gps: 'apagado', gpsMensaje: null }
const BUSCANDO: EstadoGps = { gps: 'buscando', gpsMensaje: null }

interface RastreoGps extends EstadoGps {
  /** The last position has not reached the backend, so the customers do not see it yet. */
  readonly ubicacionPendiente: boolean
}

/** Lets the customers of these deliveries see where the driver is. Without deliveries on their way nobody is followed. */
export function useRastreoGps(enCamino: readonly string[]): RastreoGps {
  const [estado, setEstado] = useState(APAGADO)
  const [ubicacionPendiente, setUbicacionPendiente] = useState(false)
  const [vuelta, setVuelta] = useState(0)
  const [enviador] = useState(() => new EnviadorUbicacion(enviarUbicacion))
  const ultima = useRef<Punto | null>(null)
  const ids = [...enCamino].sort().join()
  const activo = ids !== ''

  const intentar = useEffectEvent(async () => {
    const resultado = await enviador.intentar(enCamino)
    if (resultado === 'fallo') setUbicacionPendiente(true)
    else if (resultado === 'enviado') setUbicacionPendiente(false)
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each return from the settings is another try
  useEffect(() => {
    if (!activo) return
    let cancelado = false
    let rastreo: Rastreo | null = null
    setEstado(BUSCANDO)

    const plazo = setTimeout(() => {
      if (ultima.current) return
      setEstado(({ gps, gpsMensaje }) => ({
        gps: gps === 'buscando' ? 'error' : gps,
        gpsMensaje: gpsMensaje ?? SIN_POSICION,
      }))
    }, PLAZO_PRIMERA_UBICACION_MS)
    iniciarRastreo(
      (lat, lng) => {
        if (cancelado) return
        ultima.current = { lat, lng }
        enviador.registrar(lat, lng)
        setEstado({ gps: 'ok', gpsMensaje: null })
        void intentar()
      },
      ({ denegado }) => {
        if (cancelado) return
        if (denegado) setEstado({ gps: 'denegado', gpsMensaje: SIN_PERMISO })
        else if (!ultima.current) setEstado({ gps: 'error', gpsMensaje: SIN_POSICION })
      },
    ).then(
      (iniciado) => {
        // The delivery may have ended while the device was still asking for the permission.
        if (cancelado) void iniciado.stop()
        else rastreo = iniciado
      },
      (causa) => {
        console.error('startTracking', causa)
        if (cancelado) return
        const denegado = esPermisoDenegado(causa)
        setEstado(
          denegado ? { gps: 'denegado', gpsMensaje: SIN_PERMISO } : { gps: 'error', gpsMensaje: SIN_GPS },
        )
      },
    )
    const reintento = setInterval(() => void intentar(), INTERVALO_REINTENTO_UBICACION_MS)
    const dejarLaRed = alVolverLaRed(() => void intentar())

    return () => {
      cancelado = true
      clearTimeout(plazo)
      clearInterval(reintento)
      dejarLaRed()
      void rastreo?.stop()
      ultima.current = null
      enviador.olvidar()
      setEstado(APAGADO)
      setUbicacionPendiente(false)
    }
  }, [activo, vuelta, enviador])

  // A device that has once refused says nothing more, whatever the driver then allows in its settings.
  const sinUbicacion = estado.gps === 'denegado' || estado.gps === 'error'
  useEffect(() => {
    if (!sinUbicacion) return
    const alMirar = () => {
      if (document.visibilityState === 'visible') setVuelta((anterior) => anterior + 1)
    }
    document.addEventListener('visibilitychange', alMirar)
    return () => document.removeEventListener('visibilitychange', alMirar)
  }, [sinUbicacion])

  // A delivery that has just begun gets the position at once, also from a driver who stands still.
  useEffect(() => {
    if (!ids) return
    if (ultima.current && !enviador.pendiente) enviador.registrar(ultima.current.lat, ultima.current.lng)
    void intentar()
  }, [ids, enviador])

  return { ...(activo && estado === APAGADO ? BUSCANDO : estado), ubicacionPendiente }
}

async function enviarUbicacion({ lat, lng, at }: PuntoRegistrado, ids: readonly string[]): Promise<boolean> {
  const { error } = await clienteBackend
    .from('delivery_assignments')
    .update({ current_lat: lat, current_lng: lng, location_updated_at: at })
    .in('id', ids)
    .in('status', ['assigned', 'en_route'])
    .abortSignal(limiteDeEspera())
  return !error
}
