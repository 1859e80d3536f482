import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { siTarda } from '@/core/conexion/limiteDeEspera.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { type Estacion, leerEstacion } from '@/kitchen/estacion/Estacion.ts'
import { recogerPin } from '@/kitchen/estacion/pinEntregado.ts'
import {
  borrarSesionEstacion,
  guardarSesionEstacion,
  leerSesionEstacion,
} from '@/kitchen/estacion/SesionEstacion.ts'
import { avisar } from '@/ui/avisos.tsx'

interface EntradaDeEstacion {
  readonly estacion: Estacion | null
  /** Whether the PIN opened a station. */
  readonly entrarEstacion: (pin: string) => Promise<boolean>
  readonly salirEstacion: () => void
}

/** The station that this screen is open as. `lista`: the branch's areas are known, so it may come back by itself. */
export function useEstacion(branchId: string | null, lista: boolean): EntradaDeEstacion {
  const [estacion, setEstacion] = useState<Estacion | null>(null)
  const intentada = useRef(false)
  /** The backend has not said yet whether the screen may open again as the station that it was. */
  const [sinRespuesta, setSinRespuesta] = useState(false)

  async function entrarEstacion(pin: string): Promise<boolean> {
    if (!branchId) return false
    const { data, error } = await rpcSeguro('kds_entrar', { p_branch: branchId, p_pin: pin })
    if (error) {
      const descripcion = esErrorDeRed(error)
        ? 'Revisa la conexión e intenta de nuevo.'
        : palabrasDelError(error, 'Intenta de nuevo')
      avisar.error('No se pudo verificar el PIN', { descripcion })
    }
    const abierta = error ? null : leerEstacion(data)
    if (!abierta) return false
    const { token } = data as { token?: unknown }
    if (typeof token === 'string') guardarSesionEstacion({ branch: branchId, token, estacion: abierta })
    setEstacion(abierta)
    return true
  }

  async function reanudar(): Promise<void> {
    const guardada = leerSesionEstacion()
    if (!guardada || guardada.branch !== branchId) return setSinRespuesta(false)
    // Meanwhile somebody may have opened another station by its PIN.
    const sigue = () => leerSesionEstacion()?.token === guardada.token
    // The cooks go on with what the device remembers. Its PIN may have changed: the next answer tells.
    const seguirConLaCopia = () => {
      if (guardada.estacion && sigue()) setEstacion(guardada.estacion)
    }
    const peticion = rpcSeguro('kds_reanudar', { p_branch: branchId, p_token: guardada.token })
    siTarda(peticion, seguirConLaCopia)
    const { data, error } = await peticion
    if (!sigue()) return
    const deMomento = esErrorTransitorio(error)
    setSinRespuesta(deMomento)
    if (deMomento) seguirConLaCopia()
    if (error) return
    const abierta = leerEstacion(data)
    setEstacion(abierta)
    if (abierta) guardarSesionEstacion({ ...guardada, estacion: abierta })
    else borrarSesionEstacion()
  }

  useReintento(sinRespuesta, reanudar)

  const entrarSola = useEffectEvent(async () => {
    const pin = recogerPin()
    if (!pin) return reanudar()
    if (!(await entrarEstacion(pin))) {
      avisar.error('PIN inválido', { descripcion: 'El PIN proporcionado no es válido' })
    }
  })
  useEffect(() => {
    if (!lista || intentada.current) return
    intentada.current = true
    void entrarSola()
  }, [lista])

  function salirEstacion(): void {
    const guardada = leerSesionEstacion()
    if (guardada) void rpcSeguro('kds_salir', { p_token: guardada.token })
    borrarSesionEstacion()
    setEstacion(null)
  }

  return { estacion, entrarEstacion, salirEstacion }
}
