import { idSucursalActual } from '@/core/empresa/sucursalActual.ts'

/** Under which this device remembers a printer for each branch; without one, for all. */
export function claveDeSucursal(clave: string, sucursal = idSucursalActual()): string {
  return sucursal ? `${clave}:${sucursal}` : clave
}
