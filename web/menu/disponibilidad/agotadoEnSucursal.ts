/** Whether the branch has run out of the product for today. */
export function agotadoEnSucursal(
  producto: { readonly no_disponible_en?: readonly string[] | null },
  sucursal: string | null | undefined,
): boolean {
  return Boolean(sucursal && producto.no_disponible_en?.includes(sucursal))
}
