import { type ReactNode, useEffect, useRef } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface PaginaDebajoProps {
  readonly tapada: boolean
  readonly children: ReactNode
}

/** The page under a `CapaCompleta`: out of reach while it is covered, and then as it was, with the keyboard's place. */
export function PaginaDebajo({ tapada, children }: PaginaDebajoProps) {
  const pagina = useRef<HTMLDivElement>(null)
  const foco = useRef<EventTarget | null>(null)

  useEffect(() => {
    // Asked once it is covered, the page no longer knows.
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
        // Not drawn, it keeps its height, and so the place to which it was scrolled.
        '[contain-intrinsic-size:auto_100dvh]',
        tapada && '[content-visibility:hidden]',
      )}
    >
      {children}
    </div>
  )
}
