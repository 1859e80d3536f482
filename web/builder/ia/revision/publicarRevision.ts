import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import { armarPublicacion, imagenesPorPublicar } from '@/builder/ia/revision/armarPublicacion.ts'
import { esHeic } from '@/core/imagenes/tipoDeImagen.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The files that no browser of a visitor could show. */
export const archivosHeic = ({ archivos }: BorradorIA): ReadonlySet<string> =>
  new Set(archivos.filter(({ mime }) => esHeic(mime)).map(({ ruta }) => ruta))

/** Shows a reviewed site to the public, with its pictures and the logo. Those that cannot be copied are left out, and told. */
export async function publicarRevision(
  api: ApiSitioIA,
  empresa: string,
  borrador: BorradorIA,
  revision: RevisionIA,
): Promise<void> {
  const heic = archivosHeic(borrador)
  const rutas = imagenesPorPublicar(revision.secciones).filter((ruta) => !heic.has(ruta))
  const urls = await api.publicarImagenes(borrador.id, rutas)
  const perdidas = rutas.filter((ruta) => !urls[ruta]).length
  if (perdidas > 0) {
    const s = perdidas === 1 ? '' : 's'
    avisar.alerta(`${perdidas} foto${s} no se pudo copiar y se quitó del sitio.`)
  }
  const logo = borrador.archivos.find(({ tipo, ruta }) => tipo === 'logo' && !heic.has(ruta))
  const urlLogo =
    logo && empresa
      ? await api.publicarLogo(empresa, logo.ruta).catch(async (causa) => {
          avisar.alerta('No se pudo poner tu logo en el sitio', {
            descripcion: await textoErrorSitioIA(causa),
          })
          return undefined
        })
      : undefined
  await api.publicar(borrador.id, armarPublicacion(revision, urls, urlLogo))
}
