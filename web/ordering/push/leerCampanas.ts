/*
 * Two readings for the push screen: a count of the enabled devices and the latest campaigns.
 * Either rejects when the backend reports an error.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { CampanaEnviada } from '@/ordering/push/Campana.ts'

const VISIBLES = 10

/** How many phones can be reached. */
export async function contarDispositivos(): Promise<number> {
  // With head the backend sends the count alone, without the rows.
  const { count } = await clienteBackend
    .from('device_tokens')
    .select('token', { count: 'exact', head: true })
    .eq('enabled', true)
    .throwOnError()
  return count ?? 0
}

/** The last ones, the newest first. */
export async function leerCampanas(): Promise<readonly CampanaEnviada[]> {
  // The id settles the order of campaigns created at the same instant.
  const { data } = await clienteBackend
    .from('push_campaigns')
    .select('id, title, body, target, branch_id, sent_count, created_at')
    .order('created_at', { ascending: false })
    .order('id')
    .limit(VISIBLES)
    .throwOnError()
  return data as readonly CampanaEnviada[]
}
