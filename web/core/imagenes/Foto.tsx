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
  /** What stands there without a picture, and when it does not come. */
  readonly repuesto?: ReactNode
}

/** A dish's picture, for the place that holds it; without network most never arrive. */
export function Foto({
  url,
  medida,
  alt = '',
  className = 'size-full object-cover',
  repuesto = <Utensils aria-hidden className="size-5" />,
}: FotoProps) {
  const [rota, setRota] = useState<string | null>(null)
  if (!url || url === rota) return repuesto
  return (
    <img
      src={urlImagenOptimizada(url, medida)}
      alt={alt}
      loading="lazy"
      decoding="async"
      onError={alFallarImagen(urlArchivo(url), () => setRota(url))}
      className={className}
    />
  )
}
