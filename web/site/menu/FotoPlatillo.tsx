import { useState } from 'react'
import { alFallarImagen } from '@/core/imagenes/alFallarImagen.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface FotoPlatilloProps {
  readonly platillo: Pick<ProductoPublico, 'name' | 'image_url'>
  /** Pixels of its longer side. */
  readonly medida: number
  readonly className: string
}

/** A dish's square picture, or the first letter of its name. The name itself always stands beside it. */
export function FotoPlatillo({ platillo: { name, image_url }, medida, className }: FotoPlatilloProps) {
  const [rota, setRota] = useState(false)
  if (!image_url || rota) {
    return (
      <span
        aria-hidden
        className={unirClases(
          'sitio-placeholder sitio-h grid place-items-center text-3xl text-white',
          className,
        )}
      >
        {name.charAt(0).toUpperCase()}
      </span>
    )
  }
  return (
    <img
      src={urlImagenOptimizada(image_url, medida)}
      alt=""
      width={medida}
      height={medida}
      loading="lazy"
      decoding="async"
      onError={alFallarImagen(urlArchivo(image_url), () => setRota(true))}
      className={unirClases('object-cover', className)}
    />
  )
}
