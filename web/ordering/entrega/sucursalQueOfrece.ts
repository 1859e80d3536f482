type TipoPedido = 'pickup' | 'delivery'

interface Oferta {
  /** Null where they could not be read: then the backend decides. */
  readonly ajustes: { readonly pickup_enabled: boolean; readonly delivery_enabled: boolean } | null
}

/** Whether a branch hands orders over in this way. */
export const ofrece = (tipo: TipoPedido, { ajustes }: Oferta): boolean =>
  ajustes?.[`${tipo}_enabled`] !== false

/**
 * The preferred branch, or where it does not offer this the first one that does: next to a house that only delivers people may
 * still come by.
 */
export function sucursalQueOfrece<Sucursal extends Oferta>(
  tipo: TipoPedido,
  preferida: Sucursal | null,
  todas: readonly Sucursal[],
): Sucursal | null {
  if (preferida && ofrece(tipo, preferida)) return preferida
  return todas.find((sucursal) => ofrece(tipo, sucursal)) ?? preferida
}
