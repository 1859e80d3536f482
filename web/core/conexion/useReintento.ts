import { useEffect, useEffectEvent } from 'react'
import { useAlVolverLaRed } from '@/core/conexion/useAlVolverLaRed.ts'

const ENTRE_INTENTOS_MS = 5_000

/**
 * Repeats `accion` for as long as its answer is missing. The network's return says nothing of a backend that was there
 * all the time and had a bad moment.
 */
export function useReintento(falta: boolean, accion: () => unknown): void {
  const intentar = useEffectEvent(accion)
  useAlVolverLaRed(() => (falta ? accion() : undefined))
  useEffect(() => {
    if (!falta) return
    const reloj = setInterval(() => intentar(), ENTRE_INTENTOS_MS)
    return () => clearInterval(reloj)
  }, [falta])
}
