import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'

export type VersionSitio = Pick<Fila<'sitio_versiones'>, 'id' | 'created_at' | 'origen' | 'sitio'>

/** What a restaurant has published, and what gave way unpublished, the newest first. */
export async function listarVersiones(empresa: string): Promise<readonly VersionSitio[]> {
  const { data } = await clienteBackend
    .from('sitio_versiones')
    .select('id, created_at, origen, sitio')
    .eq('company_id', empresa)
    .order('created_at', { ascending: false })
    .order('id')
    .limit(60)
    .throwOnError()
  return data
}
