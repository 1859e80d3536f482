import { useEffect, useEffectEvent } from 'react'
import { espaciar } from '@/core/conexion/espaciar.ts'

const CADA_MS = 5 * 60_000
const ENTRE_VISTAS_MS = 30_000

/**
 * Reads again what others may change while a page stands open for days, and when somebody comes back to it. A till also works
 * behind other windows (`oculta`); a guest's forgotten tab asks for nothing. Whoever goes back and forth between two windows
 * asks for nothing new, unless something of his own waits (`entreMs`).
 */
export function useAlDia(leer: () => unknown, { oculta = false, entreMs = ENTRE_VISTAS_MS } = {}): void {
  const deNuevo = useEffectEvent(leer)
  useEffect(() => {
    const lectura = espaciar(() => deNuevo(), entreMs)
    const siSeVe = () => {
      if (oculta || document.visibilityState === 'visible') lectura.pedir()
    }
    const reloj = setInterval(siSeVe, CADA_MS)
    document.addEventListener('visibilitychange', siSeVe)
    return () => {
      clearInterval(reloj)
      document.removeEventListener('visibilitychange', siSeVe)
      lectura.cancelar()
    }
  }, [oculta, entreMs])
}
