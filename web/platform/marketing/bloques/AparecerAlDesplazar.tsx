import { clsx } from 'clsx'
import { type ReactNode, useEffect, useRef, useState } from 'react'

interface AparecerAlDesplazarProps {
  readonly children: ReactNode
  readonly className?: string
  /** Milliseconds before it begins to move. */
  readonly delay?: number
  /** Stands from the start and never moves. */
  readonly inmediato?: boolean
}

type Estado = 'fijo' | 'oculto' | 'entrando'

const CLASES: Readonly<Record<Estado, string>> = {
  fijo: '',
  oculto: 'translate-y-6 opacity-0 print:opacity-100 transition-all duration-700 ease-out',
  entrando: 'transition-all duration-700 ease-out',
}

/** Slides in when it is scrolled to. What is in view when the page opens stays where it is: it has been read already. */
export function AparecerAlDesplazar({
  children,
  className,
  delay = 0,
  inmediato = false,
}: AparecerAlDesplazarProps) {
  const bloque = useRef<HTMLDivElement>(null)
  const [estado, setEstado] = useState<Estado>('fijo')

  useEffect(() => {
    const elemento = bloque.current
    if (!elemento || inmediato || !puedeMoverse(elemento)) return
    setEstado('oculto')
    const observador = new IntersectionObserver(
      (entradas) => {
        if (!entradas.some(({ isIntersecting }) => isIntersecting)) return
        setEstado('entrando')
        observador.disconnect()
      },
      { rootMargin: '0px 0px -10% 0px' },
    )
    observador.observe(elemento)
    return () => observador.disconnect()
  }, [inmediato])

  return (
    <div
      ref={bloque}
      className={clsx(className, CLASES[estado])}
      style={estado === 'fijo' || !delay ? undefined : { transitionDelay: `${delay}ms` }}
    >
      {children}
    </div>
  )
}

function puedeMoverse(elemento: HTMLElement): boolean {
  return (
    'IntersectionObserver' in window &&
    !window.matchMedia('(prefers-reduced-motion: reduce)').matches &&
    elemento.getBoundingClientRect().top >= window.innerHeight
  )
}
