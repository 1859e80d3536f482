/*
 * Shows a dish's optimized picture at the asked size, or cutlery in its place. An absent or empty
 * address gives the cutlery at once; a failed load goes through `alFallarImagen`, which gets the
 * file's own address and the callback that sets `rota`.
 */
import { Utensils } from 'lucide-react'
import { useState } from 'react'
import { alFallarImagen } from '@/core/imagenes/alFallarImagen.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'

interface FotoProps {
  readonly url: string | null
  readonly medida: number
}

/** A dish's picture, for the place that holds it; without network most never arrive. */
export function Foto({ url, medida }: FotoProps) {
  const [rota, setRota] = useState(false)
  if (!url || rota) return <Utensils aria-hidden className="size-5" />
  return (
    <img
      src={urlImagenOptimizada(url, medida)}
      alt=""
      loading="lazy"
      decoding="async"
      onError={alFallarImagen(urlArchivo(url), () => setRota(true))}
      className="size-full object-cover"
    />
  )
}
