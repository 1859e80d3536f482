/*
 * Draws a domed dish on a plate with three wisps of steam and a highlight, all in outline, sized
 * and coloured through the shared frame.
 */
import { Ilustracion, type IlustracionProps } from '@/site/ilustraciones/Ilustracion.tsx'

/** A steaming dish on its plate. */
export function IlustracionPlatillo(props: IlustracionProps) {
  return (
    <Ilustracion {...props}>
      <path d="M5 33h38M9 33c0-8.3 6.7-14 15-14s15 5.7 15 14M11 38h26" />
      <path d="M18 14c-1.5-1.8 1.5-3.2 0-5M24 12c-1.5-1.8 1.5-3.2 0-5M30 14c-1.5-1.8 1.5-3.2 0-5M16 29c.7-2.7 2.5-4.5 5-5.4" />
    </Ilustracion>
  )
}
