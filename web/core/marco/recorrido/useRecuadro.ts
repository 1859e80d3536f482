import { useEffect, useEffectEvent, useState } from 'react'
import type { ObjetivoDePaso, PasoRecorrido } from '@/core/marco/recorrido/pasosRecorrido.ts'

function elementoDe(objetivo: ObjetivoDePaso, sinBarra: boolean): Element | null {
  switch (objetivo.en) {
    case 'pagina':
      return null
    case 'navegacion':
      // The logo above the list leads to one of its screens too; without its bar the list is out of sight.
      return sinBarra ? null : document.querySelector(`nav li a[href="${objetivo.ruta}"]`)
    case 'encabezado':
      return document.querySelector(`[data-tour="${objetivo.ancla}"]`)
  }
}

/** Where what the step explains stands in the window, or null when it points at nothing. */
export function useRecuadro(paso: PasoRecorrido, sinBarra: boolean, alFaltar: () => void): DOMRect | null {
  const [recuadro, setRecuadro] = useState<DOMRect | null>(null)

  const buscar = useEffectEvent(({ objetivo }: PasoRecorrido) => {
    const elemento = elementoDe(objetivo, sinBarra)
    const medida = elemento?.getBoundingClientRect()
    if (elemento && medida && medida.width > 0 && medida.height > 0) {
      elemento.scrollIntoView({ block: 'nearest', inline: 'nearest' })
      setRecuadro(elemento.getBoundingClientRect())
    } else if (objetivo.en === 'encabezado') {
      alFaltar()
    } else {
      setRecuadro(null)
    }
  })

  useEffect(() => {
    const medir = () => buscar(paso)
    const cuadro = requestAnimationFrame(medir)
    // Groups of the navigation still unfold when the tour begins.
    const movimientos = ['resize', 'scroll', 'transitionend']
    for (const movimiento of movimientos) window.addEventListener(movimiento, medir, true)
    return () => {
      cancelAnimationFrame(cuadro)
      for (const movimiento of movimientos) window.removeEventListener(movimiento, medir, true)
    }
  }, [paso])

  return recuadro
}
