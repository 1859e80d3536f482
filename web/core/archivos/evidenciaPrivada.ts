import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { siLlega } from '@/core/conexion/limiteDeEspera.ts'

// Receipts and photos that only the staff may see. A record keeps where its file lies; the address that opens it is
// made when somebody looks, and ends an hour later.

const VIGENCIA_S = 3600
const ES_ENLACE = /^https?:\/\//i

/** Where a reference points within the bucket: a path, or an address of an object that lies there. */
export function rutaEvidencia(cubo: string, referencia: string | null | undefined): string | null {
  const texto = referencia?.trim() ?? ''
  if (!ES_ENLACE.test(texto)) return rutaPropia(texto.replace(/^\/+/, ''))
  const [, ruta] = /\/storage\/v1\/object\/(?:public|sign|authenticated)\/([^?#]+)/.exec(texto) ?? []
  return ruta?.startsWith(`${cubo}/`) ? rutaPropia(decodificar(ruta.slice(cubo.length + 1))) : null
}

/** Null for a path that leads out of its folder, also where it does so only once the browser has read it. */
function rutaPropia(ruta: string): string | null {
  const pasos = `${ruta}/${decodificar(ruta)}`.split('/')
  return pasos.includes('.') || pasos.includes('..') ? null : ruta || null
}

function decodificar(ruta: string): string {
  try {
    return decodeURIComponent(ruta)
  } catch {
    return ruta
  }
}

export function esPdf(referencia: string | null | undefined): boolean {
  return /\.pdf(?:$|[?#])/i.test(referencia ?? '')
}

/** An address that opens the file now; null when there is none. An address outside the bucket comes back as it is. */
export async function urlFirmadaEvidencia(
  cubo: string,
  referencia: string | null | undefined,
): Promise<string | null> {
  const ruta = rutaEvidencia(cubo, referencia)
  if (!ruta) return referencia && ES_ENLACE.test(referencia.trim()) ? referencia : null
  const respuesta = await siLlega(clienteBackend.storage.from(cubo).createSignedUrl(ruta, VIGENCIA_S))
  return respuesta?.data?.signedUrl ?? null
}

/** Such addresses for a list of references, with one request. A reference that has no address is left out. */
export async function urlsFirmadasEvidencia(
  cubo: string,
  referencias: readonly (string | null | undefined)[],
): Promise<Map<string, string>> {
  const urls = new Map<string, string>()
  const porRuta = new Map<string, string[]>()
  for (const referencia of referencias) {
    if (!referencia) continue
    const ruta = rutaEvidencia(cubo, referencia)
    if (ruta) porRuta.set(ruta, [...(porRuta.get(ruta) ?? []), referencia])
    else if (ES_ENLACE.test(referencia.trim())) urls.set(referencia, referencia)
  }
  if (porRuta.size === 0) return urls
  const respuesta = await siLlega(
    clienteBackend.storage.from(cubo).createSignedUrls([...porRuta.keys()], VIGENCIA_S),
  )
  for (const { path, signedUrl } of respuesta?.data ?? []) {
    if (!path || !signedUrl) continue
    for (const referencia of porRuta.get(path) ?? []) urls.set(referencia, signedUrl)
  }
  return urls
}
