import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { type ProductoPublico, precioDesde } from '@/site/menu/MenuPublico.ts'

export function Precio({ platillo }: { readonly platillo: ProductoPublico }) {
  return (
    <span className="whitespace-nowrap tabular-nums">
      {platillo.proteins && 'desde '}
      {formatearMoneda(precioDesde(platillo))}
    </span>
  )
}
