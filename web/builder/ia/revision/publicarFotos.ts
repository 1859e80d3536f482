import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { imagenesPorPublicar } from '@/builder/ia/revision/armarPublicacion.ts'
import { esHeic } from '@/core/imagenes/tipoDeImagen.ts'

/** The files that no browser of a visitor could show. */
export const archivosHeic = ({ archivos }: BorradorIA): ReadonlySet<string> =>
  new Set(archivos.filter(({ mime }) => esHeic(mime)).map(({ ruta }) => ruta))

/**
 * Copies the photos that a site's sections use to where the public can see them; tells how many of them it could not. Of the
 * others nobody has said that they may be seen.
 */
export async function publicarFotos(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  borrador: BorradorIA,
  { secciones }: Pick<RevisionIA, 'secciones'>,
) {
  const heic = archivosHeic(borrador)
  const rutas = imagenesPorPublicar(secciones).filter((ruta) => !heic.has(ruta))
  const urls = await api.publicarImagenes(borrador.id, rutas)
  return { urls, perdidas: rutas.filter((ruta) => !urls[ruta]).length }
}

/**
 * Puts the photos that no section uses into the site's library, which has no way to the draft's files. Only as the draft is
 * published for the first time: later they would be back there after somebody has deleted them.
 */
export async function guardarDemasFotos(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  borrador: BorradorIA,
  { secciones }: Pick<RevisionIA, 'secciones'>,
): Promise<void> {
  if (borrador.estado === 'publicado') return
  const aparte = new Set([...archivosHeic(borrador), ...imagenesPorPublicar(secciones)])
  const demas = borrador.archivos.filter(({ tipo, ruta }) => tipo === 'foto' && !aparte.has(ruta))
  await api.publicarImagenes(
    borrador.id,
    demas.map(({ ruta }) => ruta),
  )
}
