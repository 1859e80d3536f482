import { ImageOff } from 'lucide-react'
import { useState } from 'react'
import { alFallarImagen } from '@/core/imagenes/alFallarImagen.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface FotoGuardadaProps {
  readonly url: string | null
  /** In pixels, of its longer side. */
  readonly medida: number
  readonly alt: string
  readonly className?: string
}

/** A picture of the menu. Where none can be shown, its place says so. */
export function FotoGuardada({ url, medida, alt, className }: FotoGuardadaProps) {
  const [rota, setRota] = useState<string | null>(null)
  if (!url || url === rota) {
    return (
      <span
        role="img"
        aria-label="Sin foto"
        className={unirClases('grid place-items-center bg-muted text-muted-foreground', className)}
      >
        <ImageOff aria-hidden className="size-1/3 max-w-10" strokeWidth={1.75} />
      </span>
    )
  }
  return (
    <img
      src={urlImagenOptimizada(url, medida)}
      alt={alt}
      loading="lazy"
      decoding="async"
      onError={alFallarImagen(urlArchivo(url), () => setRota(url))}
      className={unirClases('bg-muted object-cover', className)}
    />
  )
}
