type TipoPedido = 'pickup' | 'delivery'

interface Oferta {
  /** Null where they could not be read: then the backend decides. */
  readonly ajustes: { readonly pickup_enabled: boolean; readonly delivery_enabled: boolean } | null
}

/** Whether a branch hands orders over in this way. */
export const ofrece = (tipo: TipoPedido, { ajustes }: Oferta): boolean =>
  ajustes?.[`${tipo}_enabled`] !== false

/**
 * The preferred branch, or where it does not offer this now the first one that does: next to a house that only delivers people
 * may still come by.
 */
export function sucursalQueOfrece<Sucursal extends Oferta>(
  tipo: TipoPedido,
  preferida: Sucursal | null,
  todas: readonly Sucursal[],
  abierta: (sucursal: Sucursal) => boolean = () => true,
): Sucursal | null {
  const laOfrecen = todas.filter((sucursal) => ofrece(tipo, sucursal))
  const ahora = laOfrecen.filter(abierta)
  const mejores = ahora.length > 0 ? ahora : laOfrecen
  return mejores.find((sucursal) => sucursal === preferida) ?? mejores[0] ?? preferida
}
