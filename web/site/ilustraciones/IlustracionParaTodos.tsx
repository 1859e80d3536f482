/*
 * Draws a round plate, a steaming bowl and a half-round dish with three dots, the dots being very
 * short strokes with the frame's round ends.
 */
import { Ilustracion, type IlustracionProps } from '@/site/ilustraciones/Ilustracion.tsx'

/** Three dishes, each another one. */
export function IlustracionParaTodos(props: IlustracionProps) {
  return (
    <Ilustracion {...props}>
      <circle cx="16" cy="17" r="9" />
      <circle cx="16" cy="17" r="4.5" />
      <path d="M28 12h14a7 7 0 0 1-14 0zM31 8.5c1-1.2 1-2.4 0-3.500M35 8.500c1-1.2 1-2.4 0-3.5" />
      <path d="M14 41a11 11 0 0 1 22 0zM20 36.500h.01M25 34.500h.01M30 36.500h.01" />
    </Ilustracion>
  )
}
