/*
 * Answers from the cheapest source that will do: an entry in memory younger than six hours, then
 * the stored copy if the device is offline, then the branch's row, then `urlResenaGoogle`. A
 * settled answer is handed to `guardarResena` on the way out, while a failed request falls back on
 * the stored copy.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'
import { urlResenaValida } from '@/core/enlaces/urlResenaValida.ts'
import { guardarResena, leerResenaGuardada, resenaEnMemoria } from '@/site/resenas/resenasGuardadas.ts'
import { urlResenaGoogle } from '@/site/resenas/urlResenaGoogle.ts'

export const DURACION_CACHE_RESENA = 6 * 3_600_000

/**
 * Where a branch's guests leave a review: the branch's own link, else the restaurant's. Whatever cannot be asked is
 * answered with what the device remembers.
 */
export async function urlResenaSucursal(
  branchId: string | null | undefined,
  enLinea: boolean,
): Promise<string | null> {
  if (!branchId) return null
  const reciente = resenaEnMemoria(branchId)
  if (reciente && Date.now() - reciente.at < DURACION_CACHE_RESENA) return reciente.url

  const guardada = leerResenaGuardada(branchId)
  if (!enLinea) return guardada?.url ?? null

  // One limit serves both requests, so the second gets only the time that the first has left.
  const limite = limiteSegunCopia(guardada !== null)
  const { data, error } = await clienteBackend
    .from('branches')
    .select('resena_url')
    .eq('id', branchId)
    .abortSignal(limite)
    .maybeSingle()
  if (error && guardada) return guardada.url

  const url = urlResenaValida(data?.resena_url) ?? (await urlResenaGoogle(limite))
  // Only `undefined` counts as no answer. A null is saved just as a link is.
  if (url === undefined) return guardada?.url ?? null
  guardarResena(branchId, url)
  return url
}
