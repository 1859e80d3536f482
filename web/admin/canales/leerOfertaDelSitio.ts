import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { OfertaDelSitio } from '@/core/empresa/Empresa.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'

/** Somebody waits for it with a switch under his finger. */
const PACIENCIA_MS = 1_500

/** Which branches take orders from the site, in which way: the staff's own pages do not know. Null when nobody can tell. */
export async function leerOfertaDelSitio(): Promise<Pick<OfertaDelSitio, 'domicilio' | 'recoger'> | null> {
  const { data } = await clienteBackend
    .rpc('resolve_company', { p_host: empresaActual()?.slug ?? '' })
    .abortSignal(AbortSignal.timeout(PACIENCIA_MS))
  return (Object(data).ofrece as OfertaDelSitio | undefined) ?? null
}
