/*
 * Reads the suppliers sorted by name, and by id among equal names so that their order stays fixed;
 * a failed query rejects.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export type Proveedor = Fila<'suppliers'>

export async function leerProveedores(): Promise<Proveedor[]> {
  const { data } = await clienteBackend
    .from('suppliers')
    .select('*')
    .order('name')
    .order('id')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}
