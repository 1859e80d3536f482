import { useEffect, useState } from 'react'

/**
 * True while a button that has just appeared, or that just now stands for something else, may still get the second half
 * of a double tap that was meant for what lay there before. `que` names what it stands for.
 */
export function useRecienLlegado(ms: number, que?: string): boolean {
  const [visto, setVisto] = useState<{ readonly que: string | undefined } | null>(null)
  useEffect(() => {
    const reloj = setTimeout(() => setVisto({ que }), ms)
    return () => clearTimeout(reloj)
  }, [ms, que])
  return visto === null || visto.que !== que
}
