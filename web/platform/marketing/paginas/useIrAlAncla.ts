import { useEffect } from 'react'
import { useLocation } from 'react-router'

/** Goes to what the address names behind its `#`, or to the top: links between pages leave the window where it was. */
export function useIrAlAncla(): void {
  // A new one at each navigation, so that a link to where one was already leads there again.
  const ubicacion = useLocation()
  useEffect(() => {
    const { hash } = ubicacion
    if (!hash) {
      window.scrollTo(0, 0)
      return
    }
    const destino = document.getElementById(hash.slice(1))
    if (!destino) return
    // The page has to stand first: what is hidden until it is scrolled to moves in the same moment.
    const espera = setTimeout(() => destino.scrollIntoView({ block: 'start' }), 80)
    return () => clearTimeout(espera)
  }, [ubicacion])
}
