import { Enlace, type EnlaceProps } from '@/platform/marketing/bloques/Enlace.tsx'
import { type EstiloBoton, estiloBoton } from '@/platform/marketing/bloques/estiloBoton.ts'

/** A link that is pressed like a button. */
export function BotonEnlace({ variante, grande, className, ...resto }: EnlaceProps & EstiloBoton) {
  return <Enlace className={estiloBoton({ variante, grande }, className)} {...resto} />
}
