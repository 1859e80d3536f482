import { type ClassValue, clsx } from 'clsx'

const VARIANTES = {
  fuerte: 'bg-brasa text-noche hover:bg-brasa/85',
  oscuro: 'bg-noche text-white hover:bg-marino',
  contorno: 'text-noche inset-ring-2 inset-ring-noche/20 hover:inset-ring-noche',
  /** On a dark background. */
  contornoClaro: 'text-white inset-ring-2 inset-ring-white/35 hover:inset-ring-white',
  discreto: 'text-noche hover:bg-noche/8',
} as const

export interface EstiloBoton {
  readonly variante?: keyof typeof VARIANTES | undefined
  readonly grande?: boolean | undefined
}

/**
 * What is pressed on the platform's site. The toolkit's own button would bring 10 KB along, a tenth of what a page of this
 * site may load.
 */
export function estiloBoton(
  { variante = 'fuerte', grande = false }: EstiloBoton,
  ...clases: ClassValue[]
): string {
  return clsx(
    'inline-flex select-none items-center justify-center gap-2.5 rounded-xl text-center font-semibold leading-tight transition-[background-color,box-shadow,transform] duration-150 active:scale-[0.98] aria-disabled:pointer-events-none aria-disabled:opacity-55 [&_svg]:size-[1.2em] [&_svg]:shrink-0',
    grande ? 'min-h-14 px-7 py-3 text-lg' : 'min-h-11 px-5 py-2 text-base',
    VARIANTES[variante],
    clases,
  )
}
