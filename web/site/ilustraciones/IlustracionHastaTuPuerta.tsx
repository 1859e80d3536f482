/*
 * Draws two wheels, the body that joins them and a box above the rear one; size and colour go on
 * to the shared frame.
 */
import { Ilustracion, type IlustracionProps } from '@/site/ilustraciones/Ilustracion.tsx'

/** A scooter with the order on its back. */
export function IlustracionHastaTuPuerta(props: IlustracionProps) {
  return (
    <Ilustracion {...props}>
      <circle cx="13" cy="36" r="4.5" />
      <circle cx="37" cy="36" r="4.5" />
      <path d="M17.5 36h11c0-6 3-9.5 6-11l-3-10h-4.500M33.5 21.500c3 .5 6 3.5 6.5 7M8.5 36c-2-6 2-10 7-10h11" />
      <path d="M7 13h13v10H7zM13.5 13v3.5" />
    </Ilustracion>
  )
}
