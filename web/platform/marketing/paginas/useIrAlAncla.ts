import { useEffect, useLayoutEffect, useState } from 'react'
import { type Location, useLocation } from 'react-router'

/** Goes to what the address names behind its `#`, or to the top: links between pages leave the window where it was. */
export function useIrAlAncla(): void {
  // A new one at each navigation, so that a link to where one was already leads there again.
  const ubicacion = useLocation()
  useEffect(() => {
    if (yaSeLeia(ubicacion)) return
    if (!ubicacion.hash) {
      window.scrollTo(0, 0)
      return
    }
    const destino = document.getElementById(ubicacion.hash.slice(1))
    if (!destino) return
    // The page has to stand first: what is hidden until it is scrolled to moves in the same moment.
    const espera = setTimeout(() => destino.scrollIntoView({ block: 'start' }), 80)
    return () => clearTimeout(espera)
  }, [ubicacion])
}

/** For a page without anchors that others link to: it begins at the top. */
export function useDesdeElInicio(): void {
  const [llegada] = useState(useLocation())
  useLayoutEffect(() => {
    if (!yaSeLeia(llegada)) window.scrollTo(0, 0)
  }, [llegada])
}

/** The first page stands before its code has come: on a slow line it may have been read half by then. */
const yaSeLeia = ({ key }: Location) => key === 'default' && window.scrollY > 0
