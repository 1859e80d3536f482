import { useLayoutEffect } from 'react'

/**
 * Scrolls to the top. For a component that takes the page's place under the same address: the browser would leave it
 * scrolled as far as the list was from which somebody chose it.
 */
export function useDesdeArriba(): void {
  useLayoutEffect(() => {
    // The braces are needed: newer browsers return something from `scrollTo`, which React would take for the effect's
    // cleanup.
    window.scrollTo(0, 0)
  }, [])
}
