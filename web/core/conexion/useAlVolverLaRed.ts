import { useEffect, useEffectEvent } from 'react'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { espaciar } from '@/core/conexion/espaciar.ts'

/** A backend that answers the probe and fails the request itself would otherwise be asked without a pause. */
const ENTRE_INTENTOS_MS = 5_000

/** Runs `accion` when the network is back; the function may be new at every render. */
export function useAlVolverLaRed(accion: () => unknown): void {
  const intentar = useEffectEvent(accion)
  useEffect(() => {
    const intento = espaciar(() => intentar(), ENTRE_INTENTOS_MS)
    const dejar = alVolverLaRed(intento.pedir)
    return () => {
      dejar()
      intento.cancelar()
    }
  }, [])
}
