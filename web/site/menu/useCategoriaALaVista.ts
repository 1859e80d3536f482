import { useEffect, useState } from 'react'
import { asentarYa } from '@/site/menu/asentarEnCalma.ts'
import type { CategoriaPublica } from '@/site/menu/MenuPublico.ts'
import { enfocarTitulo } from '@/ui/enfocarTitulo.ts'

/** Names a category's part of the page. */
export const idDeBloque = (categoria: string) => `cat-${categoria}`

/** The category that the visitor is reading, and what takes him to another one. */
export function useCategoriaALaVista(menu: readonly CategoriaPublica[] | undefined) {
  const [activa, setActiva] = useState<string | null>(null)

  useEffect(() => {
    const bloques = (menu ?? []).flatMap(({ id }) => document.getElementById(idDeBloque(id)) ?? [])
    const [primero] = bloques
    if (!primero) return
    // Where a chosen part comes to rest: measured by another line, the one before it would pass for the chosen one.
    const tope = Number.parseFloat(getComputedStyle(primero).scrollMarginTop) + 1
    const vigia = new IntersectionObserver(
      (entradas) => {
        const [primera] = entradas
          .filter(({ isIntersecting }) => isIntersecting)
          .reverse()
          .sort((una, otra) => una.boundingClientRect.top - otra.boundingClientRect.top)
        if (primera) setActiva(primera.target.id.slice(idDeBloque('').length))
      },
      // What lies under the header and the bar is not being read, nor is the lower part of the page.
      { rootMargin: `-${tope}px 0px -70% 0px` },
    )
    for (const bloque of bloques) vigia.observe(bloque)
    return () => vigia.disconnect()
  }, [menu])

  function irA(categoria: string): void {
    setActiva(categoria)
    asentarYa()
    const bloque = document.getElementById(idDeBloque(categoria))
    bloque?.scrollIntoView({ behavior: 'smooth' })
    enfocarTitulo(bloque?.querySelector('h2'))
  }
  return { activa, irA }
}
