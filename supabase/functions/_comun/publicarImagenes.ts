import type { comoQuienLlama } from './backend.ts'
import { respuestaDe } from './respuestaDe.ts'
import { Rechazo } from './servir.ts'

const MAXIMO = 30
const CUBO = 'product-images'

/**
 * Copies pictures of a site's draft to where the public may see them, with the rights of whoever asks. Gives what to store
 * about each, by its path in the draft; one without it could not be copied, or is not public where `copiar` is false.
 */
export async function publicarImagenes(
  backend: ReturnType<typeof comoQuienLlama>,
  borrador: string,
  pedidas: readonly unknown[],
  copiar = true,
): Promise<Record<string, string>> {
  if (pedidas.length > MAXIMO) throw new Rechazo(`Son más de ${MAXIMO} fotos a la vez`)
  const guardado = await respuestaDe<{ company_id: string; publicado: unknown } | null>(
    backend
      .from('sitio_ia_borradores')
      .select('company_id, publicado:visto->sitio')
      .eq('id', borrador)
      .maybeSingle(),
  )
  if (!guardado) throw new Rechazo('Ese borrador ya no existe', { estado: 404 })
  const publicado = JSON.stringify([guardado.publicado])
  const copiadas: Record<string, string> = {}
  for (const ruta of new Set(pedidas.map(String))) {
    // By its folder: a proposal shows photos that were taken out of the draft's list for the next.
    if (!ruta.startsWith(`${guardado.company_id}/${borrador}/`)) continue
    // The copy is named by the id alone: what people call their files is nobody's business. Copied again it is the same
    // picture.
    const id = /\/([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})-[^/]*$/.exec(ruta)?.[1]
    if (!id) continue
    const carpeta = `${guardado.company_id}/sitio`
    const destino = `${carpeta}/${id}`
    // One that was on the site and is not there any more was deleted for good.
    const copia =
      !copiar || publicado.includes(destino)
        ? null
        : await backend.storage.from('sitio-ia').copy(ruta, destino, { destinationBucket: CUBO })
    // The draft's own file may be gone since.
    const esta =
      copia?.error === null ||
      (await backend.storage.from(CUBO).list(carpeta, { search: id, limit: 1 })).data?.length === 1
    if (esta) copiadas[ruta] = `/storage/v1/object/public/${CUBO}/${destino}`
    else if (copiar) console.warn('[sitio-ia]', ruta, copia?.error?.message ?? 'was deleted')
  }
  return copiadas
}
