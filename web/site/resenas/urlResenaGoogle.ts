import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { parametrosEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import { urlResenaValida } from '@/core/enlaces/urlResenaValida.ts'

/** The restaurant's own review link; null where it has none, undefined where nobody could say. */
export async function urlResenaGoogle(signal: AbortSignal): Promise<string | null | undefined> {
  const { data } = await clienteBackend.functions.invoke<{ review_url?: unknown }>('google-reviews', {
    body: parametrosEmpresa(),
    signal,
  })
  if (!data) return undefined
  return typeof data.review_url === 'string' ? urlResenaValida(data.review_url) : null
}
