import type { ComponentProps } from 'react'
import { Link } from 'react-router'

export interface EnlaceProps extends Omit<ComponentProps<'a'>, 'href'> {
  /** A path of the site begins with "/" and opens without a new document; everything else is a plain link. */
  readonly a: string
}

export function Enlace({ a, ...resto }: EnlaceProps) {
  return /^\/(?!descargas\/)/.test(a) ? <Link to={a} {...resto} /> : <a href={a} {...resto} />
}
