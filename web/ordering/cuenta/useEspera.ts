import { useEffect, useState } from 'react'

/** Seconds that run down to 0, until another code can be asked for. */
export function useEspera(): readonly [segundos: number, esperar: (segundos: number) => void] {
  const [segundos, setSegundos] = useState(0)
  useEffect(() => {
    if (segundos <= 0) return
    const reloj = setTimeout(setSegundos, 1_000, segundos - 1)
    return () => clearTimeout(reloj)
  }, [segundos])
  return [segundos, setSegundos]
}
