/*
 * Draws a bag with a handle and a smiling face; the eyes are strokes of almost no length that the
 * frame's round line ends turn into dots.
 */
import { Ilustracion, type IlustracionProps } from '@/site/ilustraciones/Ilustracion.tsx'

/** A paper bag that waits to be filled. */
export function IlustracionCarritoVacio(props: IlustracionProps) {
  return (
    <Ilustracion {...props}>
      <path d="M10 16h28l-2.2 25.2a2 2 0 0 1-2 1.8H14.2a2 2 0 0 1-2-1.8z" />
      <path d="M17.5 21v-6.5a6.5 6.5 0 0 1 13 0V21" />
      <path d="M19.5 31.5c1.2 1.7 2.7 2.5 4.5 2.5s3.3-.8 4.5-2.5" />
      <path d="M19.5 26.5h.01M28.5 26.5h.01" strokeWidth={2.4} />
    </Ilustracion>
  )
}
