import type { comoQuienLlama } from './backend.ts'
import { respuestaDe } from './respuestaDe.ts'
import { Rechazo } from './servir.ts'

const MAXIMO = 30
const CUBO = 'product-images'

/**
 * Copies pictures of a site's draft to where the public may see them, with the rights of whoever asks. Gives what to store
 * about each, by its path in the draft; one without it could not be copied.
 */
export async function publicarImagenes(
  backend: ReturnType<typeof comoQuienLlama>,
  borrador: string,
  pedidas: readonly unknown[],
): Promise<Record<string, string>> {
  if (pedidas.length > MAXIMO) throw new Rechazo(`Son más de ${MAXIMO} fotos a la vez`)
  const guardado = await respuestaDe<{ company_id: string; archivos: { ruta: string }[] } | null>(
    backend.from('sitio_ia_borradores').select('company_id, archivos').eq('id', borrador).maybeSingle(),
  )
  if (!guardado) throw new Rechazo('Ese borrador ya no existe', { estado: 404 })
  const copiadas: Record<string, string> = {}
  for (const { ruta } of guardado.archivos.filter((archivo) => pedidas.includes(archivo.ruta))) {
    // The copy is named by the id alone: what people call their files is nobody's business. Copied again it is the same
    // picture.
    const id = /\/([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})-[^/]*$/.exec(ruta)?.[1]
    if (!id) continue
    const carpeta = `${guardado.company_id}/sitio`
    const destino = `${carpeta}/${id}`
    const { error } = await backend.storage.from('sitio-ia').copy(ruta, destino, { destinationBucket: CUBO })
    // The draft's own file may be gone since.
    const estaba =
      error && (await backend.storage.from(CUBO).list(carpeta, { search: id, limit: 1 })).data?.length === 1
    if (error && !estaba) console.warn('[sitio-ia]', ruta, error.message)
    else copiadas[ruta] = `/storage/v1/object/public/${CUBO}/${destino}`
  }
  return copiadas
}
