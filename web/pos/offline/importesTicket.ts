import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { montoDescuento } from '@/pos/cobro/calcularDescuento.ts'
import type { TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'
import type { LineaConPrecio } from '@/pos/offline/preciosOffline.ts'

export function totalLineas(
  lineas: readonly Pick<LineaConPrecio, 'precio' | 'cantidad'>[],
  extra = 0,
): number {
  return redondearCentavos(
    lineas.reduce((suma, { precio, cantidad }) => suma + redondearCentavos(precio) * cantidad, extra),
  )
}

/** What a discount on the products is worth; a delivery fee is never discounted with them. */
export function descuentoDeTicket(
  subtotal: number,
  tipo: TipoDescuento | null | undefined,
  valor: number | null | undefined,
): number {
  return tipo ? montoDescuento(tipo, valor ?? 0, subtotal) : 0
}
