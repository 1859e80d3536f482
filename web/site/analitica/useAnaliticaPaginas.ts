import { useEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { cargarPixelMeta } from '@/site/analitica/pixelMeta.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { registrarEventoSitio } from '@/site/analitica/registrarEventoSitio.ts'

/** Counts every page that the visitor opens. */
export function useAnaliticaPaginas(): void {
  const { pathname } = useLocation()
  const anterior = useRef<string | null>(null)

  useEffect(() => {
    if (anterior.current === null) {
      // The pixel counts the page on which it starts by itself.
      cargarPixelMeta()
      registrarEventoSitio('page_view')
    } else if (anterior.current !== pathname) {
      rastrearEvento('PageView')
    }
    anterior.current = pathname
  }, [pathname])
}
