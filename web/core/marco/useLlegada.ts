import { useEffect, useEffectEvent } from 'react'
import { useNavigationType } from 'react-router'
import { enfocarTitulo } from '@/ui/enfocarTitulo.ts'

/** The page's first screen leaves focus and scroll to the browser. */
let primeraPantalla = true

/** For the frame of a staff screen: begins it at its top, and at its heading where the link that led here took the focus along. */
export function useLlegada(): void {
  const llegada = useNavigationType()
  const alLlegar = useEffectEvent(() => {
    if (primeraPantalla) {
      primeraPantalla = false
      return
    }
    if (llegada !== 'POP') window.scrollTo(0, 0)
    if (document.activeElement === document.body) enfocarTitulo()
  })
  useEffect(() => alLlegar(), [])
}
