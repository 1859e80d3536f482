import { useEffect, useState } from 'react'

/** Whether the window is scrolled as `prueba` asks. It starts with no, as the page is drawn beforehand. */
export function useDesplazado(prueba: () => boolean): boolean {
  const [cumple, setCumple] = useState(false)
  useEffect(() => {
    const mirar = () => setCumple(prueba())
    mirar()
    window.addEventListener('scroll', mirar, { passive: true })
    return () => window.removeEventListener('scroll', mirar)
  }, [prueba])
  return cumple
}
