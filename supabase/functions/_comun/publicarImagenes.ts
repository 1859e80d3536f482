import type { comoQuienLlama } from './backend.ts'
import { respuestaDe } from './respuestaDe.ts'
import { Rechazo } from './servir.ts'

const MAXIMO = 30
const CUBO = 'product-images'

interface Guardado {
  readonly company_id: string
  readonly archivos: unknown
  readonly resultado: unknown
  readonly publicado: unknown
}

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
  const guardado = await respuestaDe<Guardado | null>(
    backend
      .from('sitio_ia_borradores')
      .select('company_id, archivos, resultado, publicado:visto->sitio')
      .eq('id', borrador)
      .maybeSingle(),
  )
  if (!guardado) throw new Rechazo('Ese borrador ya no existe', { estado: 404 })
  // Its proposal may show one that was taken out of the files for the next.
  const suyas = JSON.stringify([guardado.archivos, guardado.resultado])
  const publicado = JSON.stringify([guardado.publicado])
  const copiadas: Record<string, string> = {}
  for (const ruta of new Set(pedidas.map(String))) {
    if (!ruta.startsWith(`${guardado.company_id}/${borrador}/`) || !suyas.includes(`${ruta}"`)) continue
    // The copy is named by the id alone: what people call their files is nobody's business. Copied again it is the same
    // picture.
    const id = /\/([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})-[^/]*$/.exec(ruta)?.[1]
    if (!id) continue
    const carpeta = `${guardado.company_id}/sitio`
    const destino = `${carpeta}/${id}`
    // One that was on the site and is not there any more was deleted for good.
    const copia = publicado.includes(destino)
      ? null
      : await backend.storage.from('sitio-ia').copy(ruta, destino, { destinationBucket: CUBO })
    // The draft's own file may be gone since.
    const esta =
      copia?.error === null ||
      (await backend.storage.from(CUBO).list(carpeta, { search: id, limit: 1 })).data?.length === 1
    if (esta) copiadas[ruta] = `/storage/v1/object/public/${CUBO}/${destino}`
    else console.warn('[sitio-ia]', ruta, copia?.error?.message ?? 'was deleted')
  }
  return copiadas
}
