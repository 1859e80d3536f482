import { UtensilsCrossed } from 'lucide-react'
import { useState } from 'react'
import { srcsetFoto } from '@/core/imagenes/fotoSitio.ts'
import { srcsetOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'
import { proporcionAspecto } from '@/site/documento/galeria.ts'
import { useImagenSitio } from '@/site/secciones/ContextoSitio.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface ImagenSitioProps {
  /** The picture as the design names it. */
  readonly src: unknown
  readonly alt: string
  /** "4 / 5" */
  readonly aspecto?: string
  /** The first thing that a visitor sees does not wait for the rest. */
  readonly prioridad?: boolean
  readonly foco?: string
  readonly sizes?: string
  readonly className?: string
}

const ANCHO = 1200
const ALTO_SIN_ASPECTO = 900

/** A picture that fills its frame, or a drawn ground where there is none to show. */
export function ImagenSitio({
  src,
  alt,
  aspecto,
  prioridad = false,
  foco = '50% 45%',
  sizes,
  className,
}: ImagenSitioProps) {
  const url = useImagenSitio(src)
  const [rota, setRota] = useState<string | null>(null)
  /** The hosted service may have no other sizes: the picture itself is tried then. */
  const [sinMedidas, setSinMedidas] = useState<string | null>(null)
  if (!url || url === rota) {
    return (
      <div
        role="img"
        aria-label={alt}
        className={unirClases('sitio-placeholder grid w-full place-items-center', className)}
        style={{ aspectRatio: aspecto }}
      >
        <UtensilsCrossed className="size-16 text-white/35" strokeWidth={1.5} aria-hidden />
      </div>
    )
  }
  const guardadas = srcsetFoto(url)
  const medidas = guardadas || url === sinMedidas ? undefined : srcsetOptimizada(url)
  return (
    <img
      src={url}
      srcSet={guardadas ?? medidas}
      sizes={sizes}
      alt={alt}
      width={ANCHO}
      height={aspecto ? Math.round(ANCHO / proporcionAspecto(aspecto)) : ALTO_SIN_ASPECTO}
      loading={prioridad ? 'eager' : 'lazy'}
      decoding={prioridad ? 'sync' : 'async'}
      fetchPriority={prioridad ? 'high' : 'auto'}
      onError={() => (medidas ? setSinMedidas(url) : setRota(url))}
      className={unirClases('w-full object-cover', className)}
      style={{ aspectRatio: aspecto, objectPosition: foco }}
    />
  )
}
