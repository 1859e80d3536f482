import type { MouseEvent } from 'react'
import { useNavigate } from 'react-router'
import { hayQuePerder, puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

/** Opens another screen, unless the person wants to keep what this one has not saved. */
export function useIrA(): (ruta: string) => Promise<void> {
  const navegar = useNavigate()
  return async (ruta) => {
    if (esEstaPantalla(new URL(ruta, location.href)) || (await puedePerderse())) await navegar(ruta)
  }
}

/** The same for every link of a frame and of the screen in it: to stand on the frame's element as `onClickCapture`. */
export function useCuidarEnlaces(): (evento: MouseEvent) => void {
  const irA = useIrA()
  return (evento) => {
    const enlace = evento.target instanceof Element && evento.target.closest('a')
    if (!enlace || !hayQuePerder()) return
    const destino = new URL(enlace.href, location.href)
    const aparte = enlace.target === '_blank' || evento.ctrlKey || evento.metaKey || evento.shiftKey
    // The browser itself asks before it opens another site.
    if (aparte || esEstaPantalla(destino) || destino.origin !== location.origin || enlace.download) return
    evento.preventDefault()
    void irA(destino.pathname + destino.search + destino.hash)
  }
}

const esEstaPantalla = ({ pathname, search }: URL) =>
  pathname + search === location.pathname + location.search
