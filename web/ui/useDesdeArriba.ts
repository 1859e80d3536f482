import { type RefObject, useLayoutEffect } from 'react'
import { enfocarTitulo } from '@/ui/enfocarTitulo.ts'

/**
 * Begins at the top and, for those who listen, at the heading. For what takes the page's place under the same address: the
 * browser would leave it scrolled as far as the list was from which somebody chose it, and tell nobody that it is there.
 */
export function useDesdeArriba(
  /** Where it is not the page's own. */
  titulo?: RefObject<HTMLElement | null>,
): void {
  useLayoutEffect(() => {
    window.scrollTo(0, 0)
    enfocarTitulo(titulo?.current ?? undefined)
    // On the way back, what stands there again has the keyboard, unless something in it took it.
    return () => queueMicrotask(() => document.activeElement === document.body && enfocarTitulo())
  }, [titulo])
}
