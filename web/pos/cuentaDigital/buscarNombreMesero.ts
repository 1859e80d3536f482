/*
 * Looks up a name in up to three places, nearest first: this module's map, the branch copy kept on
 * the device and, only when online, the `profiles` table. A name that is found goes into the map,
 * so later calls end there.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { leerCuentasGuardadas } from '@/core/local/cuentasGuardadas.ts'
import type { CopiaCuentas } from '@/pos/cuentas/CargadorCuentas.ts'

const encontrados = new Map<string, string>()

/** A waiter's full name, from what this device knows first. */
export async function buscarNombreMesero(
  meseroId: string,
  branchId: string | null,
  enLinea: boolean,
): Promise<string | null> {
  const nombre =
    encontrados.get(meseroId) ??
    (await enLaCopia(meseroId, branchId)) ??
    (enLinea ? await enElBackend(meseroId) : null)
  // A miss is not kept, so the next call looks again.
  if (nombre) encontrados.set(meseroId, nombre)
  return nombre
}

async function enLaCopia(meseroId: string, branchId: string | null): Promise<string | null> {
  const copia = branchId ? await leerCuentasGuardadas<CopiaCuentas>(branchId) : undefined
  // An empty name becomes null, so that `??` in the caller goes on to the backend.
  return copia?.meseros[meseroId] || null
}

async function enElBackend(meseroId: string): Promise<string | null> {
  const { data } = await clienteBackend
    .from('profiles')
    .select('full_name')
    .eq('user_id', meseroId)
    .maybeSingle()
  return data?.full_name?.trim() || null
}
