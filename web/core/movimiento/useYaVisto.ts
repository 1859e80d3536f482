import { type RefObject, useEffect, useState } from 'react'
import { hayPrimeraVista } from '@/core/sitio/paginaServida.ts'

/** How far inside the view a block has to reach before it counts as seen. */
const MARGEN = '-40px'

/** Turns true the first time the element comes into view, and stays so. */
export function useYaVisto(elemento: RefObject<Element | null>): boolean {
  // What the server has drawn is read already: it would vanish and come again.
  const [visto, setVisto] = useState(hayPrimeraVista)

  useEffect(() => {
    if (!elemento.current) return
    const vigia = new IntersectionObserver(
      (entradas) => {
        if (!entradas.some((entrada) => entrada.isIntersecting)) return
        setVisto(true)
        vigia.disconnect()
      },
      { rootMargin: MARGEN },
    )
    vigia.observe(elemento.current)
    return () => vigia.disconnect()
  }, [elemento])

  return visto
}
