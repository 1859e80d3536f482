import { type PointerEvent, useRef } from 'react'

const VELOCIDAD = 1.5
const MINIMO_PX = 6

/** Lets a row that scrolls sideways be dragged with the mouse; fingers scroll it by themselves. */
export function useArrastre() {
  const inicio = useRef<{ readonly x: number; readonly desplazado: number } | null>(null)
  const arrastrando = useRef(false)
  return {
    onPointerDown({ pointerType, clientX, currentTarget }: PointerEvent<HTMLElement>) {
      // Reset for a finger too: a mouse that left the row while dragging has left the mark behind.
      arrastrando.current = false
      if (pointerType !== 'mouse') return
      inicio.current = { x: clientX, desplazado: currentTarget.scrollLeft }
    },
    onPointerMove({ clientX, currentTarget }: PointerEvent<HTMLElement>) {
      if (!inicio.current) return
      const recorrido = clientX - inicio.current.x
      if (Math.abs(recorrido) > MINIMO_PX) arrastrando.current = true
      if (arrastrando.current) currentTarget.scrollLeft = inicio.current.desplazado - recorrido * VELOCIDAD
    },
    onPointerUp() {
      inicio.current = null
    },
    onPointerLeave() {
      inicio.current = null
    },
    /** The press that ends a drag chooses nothing. */
    onClickCapture(evento: { stopPropagation(): void; preventDefault(): void }) {
      if (!arrastrando.current) return
      arrastrando.current = false
      evento.stopPropagation()
      evento.preventDefault()
    },
  }
}
