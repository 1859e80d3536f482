import { clsx } from 'clsx'
import type { ComponentProps } from 'react'
import { Link } from 'react-router'

const VARIANTES = {
  fuerte: 'bg-brasa text-noche hover:bg-brasa/85',
  oscuro: 'bg-noche text-white hover:bg-marino',
  contorno: 'text-noche inset-ring-2 inset-ring-noche/20 hover:inset-ring-noche',
  /** On a dark background. */
  contornoClaro: 'text-white inset-ring-2 inset-ring-white/35 hover:inset-ring-white',
  discreto: 'text-noche hover:bg-noche/8',
} as const

interface BotonEnlaceProps extends Omit<ComponentProps<'a'>, 'href'> {
  /** A path of the site begins with "/" and opens without a new document; everything else is a plain link. */
  readonly a: string
  readonly variante?: keyof typeof VARIANTES
  readonly grande?: boolean
}

/**
 * A link that is pressed like a button. The toolkit's own button would bring 10 KB along, a tenth of what a page of
 * this site may load.
 */
export function BotonEnlace({
  a,
  variante = 'fuerte',
  grande = false,
  className,
  ...resto
}: BotonEnlaceProps) {
  const clases = clsx(
    'inline-flex select-none items-center justify-center gap-2.5 rounded-xl text-center font-semibold leading-tight transition-[background-color,box-shadow,transform] duration-150 active:scale-[0.98] [&_svg]:size-[1.2em] [&_svg]:shrink-0',
    grande ? 'min-h-14 px-7 py-3 text-lg' : 'min-h-11 px-5 py-2 text-base',
    VARIANTES[variante],
    className,
  )
  return /^\/(?!descargas\/)/.test(a) ? (
    <Link to={a} className={clases} {...resto} />
  ) : (
    <a href={a} className={clases} {...resto} />
  )
}
