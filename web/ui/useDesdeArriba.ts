import { useLayoutEffect } from 'react'

/**
 * For what takes the page's place under the same address: it begins at its top. The browser would leave it scrolled as
 * far as the list was from which somebody chose it.
 */
export function useDesdeArriba(): void {
  useLayoutEffect(() => {
    // Without braces React would take for its cleanup what newer browsers return.
    window.scrollTo(0, 0)
  }, [])
}
