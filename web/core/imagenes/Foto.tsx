import { Utensils } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { alFallarImagen } from '@/core/imagenes/alFallarImagen.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'

interface FotoProps {
  readonly url: string | null
  /** Pixels of its longer side. */
  readonly medida: number
  readonly alt?: string
  readonly className?: string
  /** Shown where there is no picture, or where it does not load. */
  readonly repuesto?: ReactNode
  /** For the picture that a page is opened for. */
  readonly urgente?: boolean
  readonly alCargar?: ((imagen: HTMLImageElement) => void) | undefined
}

/** A dish's picture; without network most never load. */
export function Foto({
  url,
  medida,
  alt = '',
  className = 'size-full object-cover',
  repuesto = <Utensils aria-hidden className="size-5" />,
  urgente = false,
  alCargar,
}: FotoProps) {
  const [rota, setRota] = useState<string | null>(null)
  if (!url || url === rota) return repuesto
  return (
    <img
      src={urlImagenOptimizada(url, medida)}
      alt={alt}
      loading={urgente ? 'eager' : 'lazy'}
      fetchPriority={urgente ? 'high' : undefined}
      decoding="async"
      onLoad={alCargar && (({ currentTarget }) => alCargar(currentTarget))}
      onError={alFallarImagen(urlArchivo(url), () => setRota(url))}
      className={className}
    />
  )
}
