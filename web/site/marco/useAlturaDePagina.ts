import { useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { asentarYa } from '@/site/menu/asentarEnCalma.ts'

/** By entry of the browser's history, and by page, how far down the visitor was. */
const alturas = new Map<string, number>()

/** The state of a link that goes on where the visitor was on that page, as the browser's way back does. */
export const DONDE_IBA = 'donde-iba'

/**
 * Begins a new page at its top, and leads back to where the visitor was in the menu. The browser's own way back would
 * move the page that is still going. Gives what puts the page into place once it is there.
 */
export function useAlturaDePagina(): () => void {
  const { key, pathname, state } = useLocation()
  const llegada = useNavigationType()

  useEffect(() => {
    const alIrse = () => {
      // After a reload it is the browser's again.
      history.scrollRestoration = 'auto'
    }
    history.scrollRestoration = 'manual'
    addEventListener('pagehide', alIrse)
    return () => {
      alIrse()
      removeEventListener('pagehide', alIrse)
    }
  }, [])
  useLayoutEffect(
    () => () => void alturas.set(key, window.scrollY).set(pathname, window.scrollY),
    [key, pathname],
  )

  return useEffectEvent(() => {
    const sitio = llegada === 'POP' ? key : state === DONDE_IBA ? pathname : ''
    const altura = alturas.get(sitio) ?? 0
    if (altura > 0) asentarYa()
    window.scrollTo(0, altura)
  })
}
