import { useEffect, useEffectEvent } from 'react'
import { ponerCapa, salirConAtras } from '@/ui/capas.ts'

/** While there is something to lose, the phone's back button leaves the page only after a yes. */
export function usePreguntarAlSalir(hayQuePerder: boolean, preguntar: () => Promise<boolean>): void {
  const alVolver = useEffectEvent(preguntar)
  useEffect(() => {
    if (!hayQuePerder) return
    const quitar = ponerCapa(async () => {
      if (!(await alVolver())) return
      quitar()
      salirConAtras()
    }, true)
    return quitar
  }, [hayQuePerder])
}
