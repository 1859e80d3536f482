import { Foto } from '@/core/imagenes/Foto.tsx'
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
  return (
    <Foto
      url={image_url}
      medida={medida}
      className={unirClases('object-cover', className)}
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
