import { clienteBackend } from '@/core/backend/clienteBackend.ts'

// Receipts and photos that only the staff may see. A record keeps where its file lies; the address that opens it is
// made when somebody looks, and ends an hour later.

const VIGENCIA_S = 3600
const ES_ENLACE = /^https?:\/\//i

/** Where a reference points within the bucket: a path, or an address of an object that lies there. */
export function rutaEvidencia(cubo: string, referencia: string | null | undefined): string | null {
  const texto = referencia?.trim() ?? ''
  if (!ES_ENLACE.test(texto)) return texto.replace(/^\/+/, '') || null
  const [, ruta] = /\/storage\/v1\/object\/(?:public|sign|authenticated)\/([^?#]+)/.exec(texto) ?? []
  if (!ruta?.startsWith(`${cubo}/`)) return null
  const propia = ruta.slice(cubo.length + 1)
  try {
    return decodeURIComponent(propia) || null
  } catch {
    return propia
  }
}

export function esPdf(referencia: string | null | undefined): boolean {
  return /\.pdf(?:$|[?#])/i.test(referencia ?? '')
}

/** An address that opens the file now; null when there is none. A file that lies elsewhere keeps its own. */
export async function urlFirmadaEvidencia(
  cubo: string,
  referencia: string | null | undefined,
): Promise<string | null> {
  const ruta = rutaEvidencia(cubo, referencia)
  if (!ruta) return referencia && ES_ENLACE.test(referencia.trim()) ? referencia : null
  const { data } = await clienteBackend.storage.from(cubo).createSignedUrl(ruta, VIGENCIA_S)
  return data?.signedUrl ?? null
}
