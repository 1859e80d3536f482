import type { ComponentProps } from 'react'
import { Link } from 'react-router'
import { type EstiloBoton, estiloBoton } from '@/platform/marketing/bloques/estiloBoton.ts'

interface BotonEnlaceProps extends Omit<ComponentProps<'a'>, 'href'>, EstiloBoton {
  /** A path of the site begins with "/" and opens without a new document; everything else is a plain link. */
  readonly a: string
}

/** A link that is pressed like a button. */
export function BotonEnlace({ a, variante, grande, className, ...resto }: BotonEnlaceProps) {
  const clases = estiloBoton({ variante, grande }, className)
  return /^\/(?!descargas\/)/.test(a) ? (
    <Link to={a} className={clases} {...resto} />
  ) : (
    <a href={a} className={clases} {...resto} />
  )
}
