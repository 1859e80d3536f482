import { useEffect, useState } from 'react'

/**
 * True while a button that has just appeared, or has just changed its meaning, may still get the second half of a
 * double tap that was meant for what lay there before. `que` names the meaning.
 */
export function useRecienLlegado(ms: number, que?: string): boolean {
  const [llegada, setLlegada] = useState({ que, reciente: true })
  if (llegada.que !== que) setLlegada({ que, reciente: true })
  useEffect(() => {
    if (!llegada.reciente) return
    let reloj: ReturnType<typeof setTimeout> | undefined
    // Counted from when it can be seen: a slow phone needs longer for that than whoever taps again because nothing happens.
    const cuadro = requestAnimationFrame(() => {
      reloj = setTimeout(() => setLlegada({ ...llegada, reciente: false }), ms)
    })
    return () => {
      cancelAnimationFrame(cuadro)
      clearTimeout(reloj)
    }
  }, [ms, llegada])
  return llegada.reciente
}
