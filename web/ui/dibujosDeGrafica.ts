import { useEffect, useState } from 'react'

type Dibujos = typeof import('@/ui/DibujoDeGrafica.tsx')

let llegados: Dibujos | null = null

/** The code that draws comes with the first chart: no other screen pays for it. */
export function useDibujos(): Dibujos | 'cargando' | 'fallo' {
  const [dibujos, setDibujos] = useState<Dibujos | 'cargando' | 'fallo'>(llegados ?? 'cargando')
  useEffect(() => {
    if (llegados) return
    let sigue = true
    import('@/ui/DibujoDeGrafica.tsx').then(
      (modulo) => {
        llegados = modulo
        if (sigue) setDibujos(modulo)
      },
      () => sigue && setDibujos('fallo'),
    )
    return () => {
      sigue = false
    }
  }, [])
  return dibujos
}
