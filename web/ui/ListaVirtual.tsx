import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { filasALaVista, pixelesPorRem } from '@/ui/rejilla.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { useEnPapel } from '@/ui/useEnPapel.ts'

interface ListaVirtualProps<Elemento> {
  readonly etiqueta: string
  readonly elementos: readonly Elemento[]
  readonly clave: (elemento: Elemento) => string
  /** The height of a row in rem, like the text inside; the same for all. */
  readonly altoFila: number
  readonly className?: string
  readonly children: (elemento: Elemento) => ReactNode
}

/**
 * Thousands of rows that scroll with the page, of which only those in sight are drawn. A row may hold several controls,
 * all of them one stop for the Tab key; where the whole row is one, take `RejillaVirtual`.
 */
export function ListaVirtual<Elemento>({
  etiqueta,
  elementos,
  clave,
  altoFila,
  className,
  children,
}: ListaVirtualProps<Elemento>) {
  const marco = useRef<HTMLUListElement>(null)
  const [{ desde, hasta }, setVista] = useState({ desde: 0, hasta: 0 })
  const [enfocada, setEnfocada] = useState<string | null>(null)
  const enPapel = useEnPapel()
  const total = elementos.length

  const medir = useEffectEvent(() => {
    if (!marco.current) return
    const nueva = filasALaVista({
      desplazamiento: -marco.current.getBoundingClientRect().top,
      alto: window.innerHeight,
      altoFila: altoFila * pixelesPorRem(),
      filas: total,
    })
    // Most steps of a scroll bring no new row.
    setVista((vista) => (vista.desde === nueva.desde && vista.hasta === nueva.hasta ? vista : nueva))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a shorter list scrolls back by itself, and would show nothing until it tells
  useLayoutEffect(() => medir(), [total, altoFila])
  useLayoutEffect(() => unaParada(marco.current), [])
  useLayoutEffect(() => {
    const alMoverse = () => medir()
    // What stands above the list may grow and push it down, of which no scroll event tells.
    const vigia = new ResizeObserver(alMoverse)
    vigia.observe(document.body)
    // Captured, because the scroll of a frame around the list does not rise to the window.
    window.addEventListener('scroll', alMoverse, { capture: true, passive: true })
    window.addEventListener('resize', alMoverse)
    return () => {
      vigia.disconnect()
      window.removeEventListener('scroll', alMoverse, { capture: true })
      window.removeEventListener('resize', alMoverse)
    }
  }, [])

  const [primera, ultima] = enPapel ? [0, total] : [desde, Math.min(hasta, total)]
  const lugares = Array.from({ length: Math.max(0, ultima - primera) }, (_, i) => primera + i)
  // The row with the focus stays drawn, however far it is scrolled away: otherwise the focus would be lost with it.
  const lugarEnfocado = enfocada === null ? -1 : elementos.findIndex((uno) => clave(uno) === enfocada)
  if (lugarEnfocado >= 0 && !lugares.includes(lugarEnfocado)) {
    if (lugarEnfocado < desde) lugares.unshift(lugarEnfocado)
    else lugares.push(lugarEnfocado)
  }

  return (
    <ul
      ref={marco}
      aria-label={etiqueta}
      className={unirClases('relative', className)}
      style={{ height: enPapel ? 'auto' : `${total * altoFila}rem` }}
      onBlur={() => setEnfocada(null)}
    >
      {lugares.map((lugar) => {
        const elemento = elementos[lugar]
        if (elemento === undefined) return null
        return (
          <li
            key={clave(elemento)}
            onFocus={() => setEnfocada(clave(elemento))}
            // One after the other on paper, where a row in a place of its own would be cut by the end of a sheet.
            className={enPapel ? 'break-inside-avoid' : 'absolute inset-x-0'}
            style={{ top: `${lugar * altoFila}rem`, height: `${altoFila}rem` }}
          >
            {children(elemento)}
          </li>
        )
      })}
    </ul>
  )
}
