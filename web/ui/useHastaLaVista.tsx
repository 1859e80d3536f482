import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useEnPapel } from '@/ui/useEnPapel.ts'

const TANDA = 30

/**
 * As many rows of a table or list as somebody has scrolled to. Drawn whole, a list of hundreds would keep a slow tablet busy
 * for half a second at every letter of a search. `busqueda` is the search that the list answers: another one begins at
 * the top again.
 */
export function useHastaLaVista<Cosa>(lista: readonly Cosa[], busqueda = '', como: 'tr' | 'li' = 'tr') {
  const [vista, setVista] = useState({ busqueda, filas: TANDA })
  const enPapel = useEnPapel()
  const vistas = vista.busqueda === busqueda ? vista.filas : TANDA
  const filas = enPapel ? lista.length : vistas
  return {
    visibles: lista.slice(0, filas),
    /** To be drawn after the last row. */
    fin: filas < lista.length && (
      // The key makes a new row each time: one that stays in sight would not tell again.
      <FinDeTanda key={filas} como={como} onVista={() => setVista({ busqueda, filas: filas + TANDA })} />
    ),
  }
}

interface FinDeTandaProps {
  readonly como: 'tr' | 'li'
  readonly onVista: () => void
}

function FinDeTanda({ como: Fila, onVista }: FinDeTandaProps) {
  const fila = useRef<HTMLTableRowElement & HTMLLIElement>(null)
  const alVerse = useEffectEvent(onVista)
  useEffect(() => {
    if (!fila.current) return
    const vigia = new IntersectionObserver(([entrada]) => entrada?.isIntersecting && alVerse(), {
      // Told before the row comes into sight, so that nobody scrolls into a gap.
      rootMargin: '1000px',
    })
    vigia.observe(fila.current)
    return () => vigia.disconnect()
  }, [])
  return <Fila ref={fila} aria-hidden className="h-px" />
}
