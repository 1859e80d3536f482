import { useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { asentarYa } from '@/site/menu/asentarEnCalma.ts'

/** By entry of the browser's history, how far down the visitor was. */
const alturas = new Map<string, number>()

/**
 * Begins a new page at its top, and leads back to where the visitor was in the menu. The browser's own way back would
 * move the page that is still going. Gives what puts the page into place once it is there.
 */
export function useAlturaDePagina(): () => void {
  const { key } = useLocation()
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
  useLayoutEffect(() => () => void alturas.set(key, window.scrollY), [key])

  return useEffectEvent(() => {
    const altura = llegada === 'POP' ? (alturas.get(key) ?? 0) : 0
    if (altura > 0) asentarYa()
    window.scrollTo(0, altura)
  })
}
