import { paisEmpresa } from '@/core/empresa/empresaActual.ts'

/** The country's zones, with the restaurant's own and the one that the branch has, whatever they are. */
export const zonasParaSucursal = (deLaEmpresa: string, deLaSucursal: string): string[] =>
  [...new Set([deLaEmpresa, ...paisEmpresa().zonas, deLaSucursal])].filter(Boolean)
