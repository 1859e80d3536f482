import type { CSSProperties } from 'react'

/** Whoever asks their device for less motion gets the blocks in place at once. */
export const CLASE_APARICION =
  'transition-[opacity,translate] duration-450 ease-[cubic-bezier(0.22,1,0.36,1)] motion-reduce:transition-none'

export function estiloAparicion(visible: boolean, y: number, retraso: string): CSSProperties {
  return visible ? { transitionDelay: retraso } : { opacity: 0, translate: `0 ${y}px` }
}
