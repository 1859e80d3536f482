/*
 * Draws a pan with its handle, three wisps of steam above and two flames below, as outlines inside
 * the shared frame, which receives the props unchanged.
 */
import { Ilustracion, type IlustracionProps } from '@/site/ilustraciones/Ilustracion.tsx'

/** A pan over the fire. */
export function IlustracionAlMomento(props: IlustracionProps) {
  return (
    <Ilustracion {...props}>
      <path d="M5 22h26v2a8 8 0 0 1-8 8H13a8 8 0 0 1-8-8zM31 23.5 43 20" />
      <path d="M13 16c-1.5-1.8 1.5-3.2 0-5M18 15c-1.5-1.8 1.5-3.2 0-5M23 16c-1.5-1.8 1.5-3.2 0-5" />
      <path d="M12 42c-2-2.5 1-3.5.5-6 2.5 1 3.5 4 2 6M20 42c-2-2.5 1-3.5.5-6 2.5 1 3.5 4 2 6" />
    </Ilustracion>
  )
}
