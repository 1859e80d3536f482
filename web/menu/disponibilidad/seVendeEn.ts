import { agotadoEnSucursal } from '@/menu/disponibilidad/agotadoEnSucursal.ts'

/** Whether the branch sells the product today; without a branch, whether anybody does. */
export function seVendeEn(
  producto: { readonly available: boolean; readonly no_disponible_en?: readonly string[] | null },
  sucursal: string | null,
): boolean {
  return producto.available && !agotadoEnSucursal(producto, sucursal)
}
