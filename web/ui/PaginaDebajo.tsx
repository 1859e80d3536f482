import { type ReactNode, useEffect, useRef } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface PaginaDebajoProps {
  readonly tapada: boolean
  readonly children: ReactNode
}

/**
 * The page under a `CapaCompleta`: out of reach while it is covered, and afterwards as it was, with the focus where it
 * was.
 */
export function PaginaDebajo({ tapada, children }: PaginaDebajoProps) {
  const pagina = useRef<HTMLDivElement>(null)
  const foco = useRef<EventTarget | null>(null)

  useEffect(() => {
    // Noted all the time: once the page is covered, nobody can tell any more where the focus was.
    const recordar = ({ target }: FocusEvent) => {
      foco.current = target
    }
    const elemento = pagina.current
    elemento?.addEventListener('focusin', recordar)
    return () => elemento?.removeEventListener('focusin', recordar)
  }, [])

  useEffect(() => {
    if (!tapada) return
    const { style } = document.documentElement
    style.overflow = 'hidden'
    return () => {
      style.overflow = ''
      if (foco.current instanceof HTMLElement) foco.current.focus({ preventScroll: true })
    }
  }, [tapada])

  return (
    <div
      ref={pagina}
      inert={tapada}
      className={unirClases(
        // While the page is not drawn it keeps its height, and so the place to which it was scrolled.
        '[contain-intrinsic-size:auto_100dvh]',
        tapada && '[content-visibility:hidden]',
      )}
    >
      {children}
    </div>
  )
}
