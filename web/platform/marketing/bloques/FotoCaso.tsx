import { clsx } from 'clsx'
import { CASO_EXITO } from '@/platform/marketing/contenido/datosDeMuestra.ts'

interface FotoCasoProps {
  /** The first thing that a page shows: asked for at once. */
  readonly prioridad?: boolean
  readonly className?: string
}

export function FotoCaso({ prioridad = false, className }: FotoCasoProps) {
  const variante = (ancho: number) => CASO_EXITO.foto.replace(/\.jpg$/, `-${ancho}.webp`)
  return (
    <img
      // The browser may ask for the picture as soon as it has an address, so what decides about it comes first.
      loading={prioridad ? 'eager' : 'lazy'}
      fetchPriority={prioridad ? 'high' : undefined}
      decoding="async"
      sizes="(min-width: 1024px) 448px, 90vw"
      srcSet={`${variante(480)} 480w, ${variante(960)} 960w`}
      src={variante(960)}
      width={1148}
      height={1393}
      alt={CASO_EXITO.fotoAlt}
      className={clsx('aspect-4/5 w-full rounded-3xl bg-marino/15 object-cover', className)}
    />
  )
}
