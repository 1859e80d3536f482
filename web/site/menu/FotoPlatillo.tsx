import { Foto } from '@/core/imagenes/Foto.tsx'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface FotoPlatilloProps {
  readonly platillo: Pick<ProductoPublico, 'name' | 'image_url'>
  /** Pixels of its longer side. */
  readonly medida: number
  readonly className: string
  /** Shows all of it, as large as its place allows, and larger under the pointer. */
  readonly entera?: boolean
}

/** A dish's square picture, or the first letter of its name. The name itself always stands beside it. */
export function FotoPlatillo({
  platillo: { name, image_url },
  medida,
  className,
  entera = false,
}: FotoPlatilloProps) {
  return (
    <Foto
      url={image_url}
      medida={medida}
      alCargar={entera ? llenar : undefined}
      className={unirClases(
        entera
          ? 'object-contain transition-[scale] duration-500 [scale:var(--llena,1)] group-hover:[scale:calc(var(--llena,1)*1.06)]'
          : 'object-cover',
        className,
      )}
      repuesto={
        <span
          aria-hidden
          className={unirClases(
            'sitio-placeholder sitio-h grid place-items-center text-3xl text-white',
            className,
          )}
        >
          {name.charAt(0).toUpperCase()}
        </span>
      }
    />
  )
}

const AMPLIACION_MAXIMA = 1.45

/** A photo that is not square fills more of its square. */
function llenar(imagen: HTMLImageElement): void {
  const proporcion = imagen.naturalWidth / imagen.naturalHeight
  const ampliacion = Math.min(Math.max(proporcion, 1 / proporcion), AMPLIACION_MAXIMA)
  imagen.style.setProperty('--llena', String(ampliacion || 1))
}
