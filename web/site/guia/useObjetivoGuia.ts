/*
 * Leads the visitor to the element that a step explains and reports where its card belongs. A
 * change of step starts one effect: it opens the page, searches for the element at short
 * intervals, then measures it at every animation frame so that the card follows scrolling and
 * layout. An optional step that finds nothing is reported through alFaltar, a required one gets
 * its card in the middle. Steps are compared by identity, so the caller must pass the same object
 * from render to render, or the search starts over.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import type { PasoGuia } from '@/site/guia/Guia.ts'
import type { Caja } from '@/site/guia/ubicarTarjetaGuia.ts'

const ESPERA_OBJETIVO = 4_000
const ESPERA_OBJETIVO_OPCIONAL = 1_200
const PRIMERA_BUSQUEDA_MS = 60
const ENTRE_BUSQUEDAS_MS = 100
/**
 * Leaves a smooth scroll time to arrive before another one is begun.
 */
const ENTRE_REGRESOS_MS = 800

/** Where a step's card belongs: nowhere yet, in the middle of the window, or beside what it explains. */
type VistaPaso =
  { readonly en: 'espera' } | { readonly en: 'centro' } | { readonly en: 'objetivo'; readonly caja: Caja }

const ESPERA: VistaPaso = { en: 'espera' }
const CENTRO: VistaPaso = { en: 'centro' }

/** Goes to the step's page, finds what it explains there and follows it. */
export function useObjetivoGuia(paso: PasoGuia, alFaltar: () => void): VistaPaso {
  // Stored with its step, so that the box of the previous step is never returned for a new one.
  const [hallado, setHallado] = useState<{ readonly paso: PasoGuia; readonly vista: VistaPaso } | null>(null)
  const { pathname } = useLocation()
  const navegar = useNavigate()
  /** The page of the dish that the guide pointed at. */
  const platillo = useRef<string>(undefined)

  // An effect event sees the current path without making it a dependency; otherwise the navigation
  // it causes would restart the search. Any dish page will do for "producto". If no link is known,
  // the visitor stays where they are and the search runs out.
  const irASuPagina = useEffectEvent(() => {
    const { ruta } = paso
    if (!ruta || ruta === pathname) return
    if (ruta !== 'producto') void navegar(ruta)
    else if (!pathname.startsWith('/producto/')) {
      const enlace = platillo.current ?? buscar('platillo')?.dataset.href
      if (enlace) void navegar(enlace)
    }
  })
  const faltar = useEffectEvent(alFaltar)

  useEffect(() => {
    // Returning the old state when nothing has changed spares a render at every frame.
    const mostrar = (vista: VistaPaso) =>
      setHallado((antes) =>
        antes?.paso === paso && sonIguales(antes.vista, vista) ? antes : { paso, vista },
      )
    let reloj: ReturnType<typeof setTimeout> | undefined
    let cuadro = 0
    irASuPagina()

    const { objetivo, opcional, alEntrar } = paso
    if (!objetivo) {
      alEntrar?.()
      mostrar(CENTRO)
      return
    }

    let regreso = 0
    function seguir(nombre: string): void {
      // Looked up each time: the page may have drawn it anew.
      const elemento = buscar(nombre)
      // Brings the element back once it has left the window completely, at most once in 800 ms.
      if (elemento && estaFuera(elemento) && performance.now() - regreso >= ENTRE_REGRESOS_MS) {
        regreso = performance.now()
        centrar(elemento)
      }
      // If the element vanishes the card moves to the middle, but the loop goes on and finds it
      // again should it return.
      mostrar(elemento ? { en: 'objetivo', caja: cajaDe(elemento) } : CENTRO)
      cuadro = requestAnimationFrame(() => seguir(nombre))
    }

    // 1,260 ms in all for an optional step, 4,060 for a required one.
    const limite =
      performance.now() + PRIMERA_BUSQUEDA_MS + (opcional ? ESPERA_OBJETIVO_OPCIONAL : ESPERA_OBJETIVO)
    function intentar(nombre: string): void {
      alEntrar?.()
      const elemento = buscar(nombre)
      if (elemento) {
        // Remembered for later "producto" steps, when the menu with its link is no longer on the
        // page.
        if (elemento.dataset.href) platillo.current = elemento.dataset.href
        regreso = performance.now()
        centrar(elemento)
        seguir(nombre)
      } else if (performance.now() < limite) {
        reloj = setTimeout(() => intentar(nombre), ENTRE_BUSQUEDAS_MS)
      } else if (opcional) faltar()
      else mostrar(CENTRO)
    }
    reloj = setTimeout(() => intentar(objetivo), PRIMERA_BUSQUEDA_MS)
    // Stops whichever is pending, the next search or the next frame, so an old step cannot go on
    // scrolling the page.
    return () => {
      clearTimeout(reloj)
      cancelAnimationFrame(cuadro)
    }
  }, [paso])

  return hallado?.paso === paso ? hallado.vista : ESPERA
}

/** Phones and wide screens may have the same element each in its own place; one of them has no size. */
function buscar(nombre: string): HTMLElement | undefined {
  const marcados = document.querySelectorAll<HTMLElement>(`[data-tour="${nombre}"]`)
  return Array.from(marcados).find((elemento) => {
    const { width, height } = elemento.getBoundingClientRect()
    return width > 0 && height > 0
  })
}

function centrar(elemento: HTMLElement): void {
  elemento.scrollIntoView({ block: 'center', behavior: 'smooth' })
}

/**
 * Partly visible does not count as outside: in a window 844 high, a top of 800 is still inside.
 */
function estaFuera(elemento: HTMLElement): boolean {
  const { top, bottom } = elemento.getBoundingClientRect()
  return bottom < 0 || top > window.innerHeight
}

/**
 * Whole pixels, so that tiny shifts do not count as a new place.
 */
function cajaDe(elemento: HTMLElement): Caja {
  const { left, top, width, height } = elemento.getBoundingClientRect()
  return {
    left: Math.round(left),
    top: Math.round(top),
    width: Math.round(width),
    height: Math.round(height),
  }
}

function sonIguales(una: VistaPaso, otra: VistaPaso): boolean {
  if (una.en !== 'objetivo' || otra.en !== 'objetivo') return una.en === otra.en
  const { left, top, width, height } = una.caja
  return (
    left === otra.caja.left &&
    top === otra.caja.top &&
    width === otra.caja.width &&
    height === otra.caja.height
  )
}
