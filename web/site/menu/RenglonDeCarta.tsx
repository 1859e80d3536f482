import { Link } from 'react-router'
import { rutaProducto } from '@/site/enlacesSitio.ts'
import { FotoPlatillo } from '@/site/menu/FotoPlatillo.tsx'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { Precio } from '@/site/menu/Precio.tsx'

/** A dish as a printed menu lists it: name, dots, price. */
export function RenglonDeCarta({ platillo }: { readonly platillo: ProductoPublico }) {
  return (
    <Link to={rutaProducto(platillo)} className="group flex items-center gap-4 py-3">
      {platillo.image_url && (
        <FotoPlatillo platillo={platillo} medida={160} className="sitio-r size-16 shrink-0" />
      )}
      <span className="min-w-0 grow">
        <span className="flex items-baseline gap-2">
          <span className="font-semibold group-hover:underline">{platillo.name}</span>
          <span className="sitio-puntos" aria-hidden />
          <Precio platillo={platillo} />
        </span>
        {platillo.description && (
          <span className="sitio-texto mt-0.5 line-clamp-2 text-sm/relaxed">{platillo.description}</span>
        )}
      </span>
    </Link>
  )
}
