import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'

/**
 * Whether the page is on its way to paper or a PDF, where nobody scrolls and no button can be pressed: what draws a long list
 * in parts draws all of it then, or an accountant gets the first 30 sales of a month.
 */
export function useEnPapel(): boolean {
  const [enPapel, setEnPapel] = useState(false)
  useEffect(() => {
    // At once: the browser takes its picture of the page as soon as this returns.
    const antes = () => flushSync(() => setEnPapel(true))
    const despues = () => setEnPapel(false)
    window.addEventListener('beforeprint', antes)
    window.addEventListener('afterprint', despues)
    return () => {
      window.removeEventListener('beforeprint', antes)
      window.removeEventListener('afterprint', despues)
    }
  }, [])
  return enPapel
}
