import { useEffect, useEffectEvent, useState } from 'react'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'

/**
 * The backend's time, for what shows how long ago something was. What this device has dated itself goes by `Date.now`.
 */
export function useAhora(cadaMs: number, leer: () => number = ahoraServidor): number {
  const [ahora, setAhora] = useState(leer)
  const mirar = useEffectEvent(() => setAhora(leer()))
  useEffect(() => {
    const reloj = setInterval(() => mirar(), cadaMs)
    return () => clearInterval(reloj)
  }, [cadaMs])
  return ahora
}
