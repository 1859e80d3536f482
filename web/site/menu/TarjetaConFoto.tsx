import { Link } from 'react-router'
import { rutaProducto } from '@/site/enlacesSitio.ts'
import { FotoPlatillo } from '@/site/menu/FotoPlatillo.tsx'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { Precio } from '@/site/menu/Precio.tsx'

/** A dish that sells itself by its picture. */
export function TarjetaConFoto({ platillo }: { readonly platillo: ProductoPublico }) {
  return (
    <Link to={rutaProducto(platillo)} className="sitio-zoom block">
      <span className="sitio-r block overflow-hidden bg-foreground/5">
        <FotoPlatillo platillo={platillo} medida={640} className="aspect-square w-full" />
      </span>
      <span className="mt-3 flex flex-wrap items-baseline justify-between gap-x-4">
        <span className="sitio-h sitio-h-tarjeta">{platillo.name}</span>
        <Precio platillo={platillo} />
      </span>
      {platillo.description && (
        <span className="sitio-texto mt-1 line-clamp-2 text-sm/relaxed">{platillo.description}</span>
      )}
    </Link>
  )
}
