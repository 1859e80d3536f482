import type { Sitio } from '@/builder/documento/Sitio.ts'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import {
  armarDiseno,
  imagenesPorPublicar,
  resolverImagenesSecciones,
} from '@/builder/ia/revision/armarPublicacion.ts'
import { REF_ARCHIVO } from '@/builder/secciones/FotoBorrador.ts'
import { esHeic } from '@/core/imagenes/tipoDeImagen.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'

/** The files that no browser of a visitor could show. */
export const archivosHeic = ({ archivos }: BorradorIA): ReadonlySet<string> =>
  new Set(archivos.filter(({ mime }) => esHeic(mime)).map(({ ruta }) => ruta))

const fotosDe = (borrador: BorradorIA, { secciones }: Pick<RevisionIA, 'secciones'>) => {
  const heic = archivosHeic(borrador)
  return imagenesPorPublicar(secciones).filter((ruta) => !heic.has(ruta))
}

/**
 * Copies the photos that a site's sections use to where the public can see them; tells how many of them it could not. Of the
 * others nobody has said that they may be seen.
 */
export async function publicarFotos(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  borrador: BorradorIA,
  revision: Pick<RevisionIA, 'secciones'>,
) {
  const rutas = fotosDe(borrador, revision)
  const urls = await api.publicarImagenes(borrador.id, rutas)
  return { urls, perdidas: rutas.filter((ruta) => !urls[ruta]).length }
}

/** The design of a proposal that gives way. Photos that nobody has published stay as private as they are. */
export async function disenoPorApartar(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  borrador: BorradorIA,
  revision: Pick<RevisionIA, 'tema' | 'secciones'>,
): Promise<DocumentoSitio> {
  const rutas = fotosDe(borrador, revision)
  const publicas = await api.publicarImagenes(borrador.id, rutas, { copiar: false })
  const urls = rutas.map((ruta) => [ruta, publicas[ruta] ?? REF_ARCHIVO + ruta] as const)
  return { version: 1, ...armarDiseno(revision, Object.fromEntries(urls)) }
}

/** A design for the editor, whose photos are all public: with copies of those that such a proposal has kept to itself. */
export async function conFotosPublicas(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  sitio: Sitio,
): Promise<Sitio> {
  const rutas = imagenesPorPublicar(sitio.secciones)
  // `<company>/<draft>/<file>`
  const borrador = rutas[0]?.split('/')[1]
  if (!borrador) return sitio
  const urls = await api.publicarImagenes(borrador, rutas)
  return { ...sitio, secciones: resolverImagenesSecciones(sitio.secciones, urls) }
}
