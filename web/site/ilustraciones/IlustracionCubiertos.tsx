/*
 * Draws two utensils as outlines that cross near the middle of the shared grid, and passes size
 * and colour on to it.
 */
import { Ilustracion, type IlustracionProps } from '@/site/ilustraciones/Ilustracion.tsx'

/** Knife and fork, crossed. */
export function IlustracionCubiertos(props: IlustracionProps) {
  return (
    <Ilustracion {...props}>
      <path d="M9 8.5 39 40M9 8.5c-.8 6 .6 10.6 4.6 14.2l4.4 4" />
      <path d="M9 40 29 19.4M32 6l-6.4 6.6c-1.8 1.9-1.7 4.5.2 6.3 1.9 1.9 4.5 1.9 6.3.1L39 12.5M35.5 9.2l-6.6 6.8" />
    </Ilustracion>
  )
}
