interface SucursalActiva {
  readonly ajustes: { readonly web_enabled: boolean | null } | null
}

/** The branches that take orders from the site, in the restaurant's order; all of them when none says that it does. */
export function sucursalesWeb<Sucursal extends SucursalActiva>(
  activas: readonly Sucursal[],
): readonly Sucursal[] {
  const abiertas = activas.filter(({ ajustes }) => ajustes && ajustes.web_enabled !== false)
  return abiertas.length > 0 ? abiertas : activas
}
