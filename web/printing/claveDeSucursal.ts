import { idSucursalActual } from '@/core/empresa/sucursalActual.ts'

/** The key under which this device remembers a branch's printer; without a branch, the printer for all of them. */
export function claveDeSucursal(clave: string, sucursal = idSucursalActual()): string {
  return sucursal ? `${clave}:${sucursal}` : clave
}
