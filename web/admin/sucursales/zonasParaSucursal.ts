/** The zones that branches are offered; the restaurant's own and the one that a branch has are added to them. */
const ZONAS_HORARIAS_SUCURSAL = [
  'America/Mexico_City',
  'America/Tijuana',
  'America/Cancun',
  'America/Hermosillo',
  'America/Monterrey',
]

export const zonasParaSucursal = (deLaEmpresa: string, deLaSucursal: string): string[] =>
  [...new Set([deLaEmpresa, ...ZONAS_HORARIAS_SUCURSAL, deLaSucursal])].filter(Boolean)
