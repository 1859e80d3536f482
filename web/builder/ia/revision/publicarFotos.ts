import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { imagenesPorPublicar } from '@/builder/ia/revision/armarPublicacion.ts'
import { esHeic } from '@/core/imagenes/tipoDeImagen.ts'

/** The files that no browser of a visitor could show. */
export const archivosHeic = ({ archivos }: BorradorIA): ReadonlySet<string> =>
  new Set(archivos.filter(({ mime }) => esHeic(mime)).map(({ ruta }) => ruta))

/** Copies a site's photos to where the public can see them; tells how many of them it could not. */
export async function publicarFotos(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  borrador: BorradorIA,
  { secciones }: Pick<RevisionIA, 'secciones'>,
) {
  const heic = archivosHeic(borrador)
  const rutas = imagenesPorPublicar(secciones).filter((ruta) => !heic.has(ruta))
  // The others too: they were uploaded for the site, and are in its library from now on.
  const demas = borrador.archivos.flatMap(({ tipo, ruta }) =>
    tipo === 'foto' && !heic.has(ruta) && !rutas.includes(ruta) ? ruta : [],
  )
  const urls = await api.publicarImagenes(borrador.id, [...rutas, ...demas])
  return { urls, perdidas: rutas.filter((ruta) => !urls[ruta]).length }
}
