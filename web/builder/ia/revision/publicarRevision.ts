import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import { armarPublicacion } from '@/builder/ia/revision/armarPublicacion.ts'
import { archivosHeic, publicarFotos } from '@/builder/ia/revision/publicarFotos.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

interface DatosDePublicacion {
  readonly api: ApiSitioIA
  readonly empresa: string
  readonly borrador: BorradorIA
  readonly revision: RevisionIA
  /** Whether the restaurant has a logo: once this draft is public, that one may be newer than the draft's. */
  readonly tieneLogo: boolean
}

/**
 * Shows a reviewed site to the public, with its pictures and the logo. Those that cannot be copied are left out, and told.
 * False when somebody has changed the site meanwhile, and the owner leaves it so.
 */
export async function publicarRevision({
  api,
  empresa,
  borrador,
  revision,
  tieneLogo,
}: DatosDePublicacion): Promise<boolean> {
  const heic = archivosHeic(borrador)
  const { urls, perdidas } = await publicarFotos(api, borrador, revision)
  if (perdidas > 0) {
    avisar.alerta(
      perdidas === 1
        ? '1 foto no se pudo copiar y se quitó del sitio.'
        : `${perdidas} fotos no se pudieron copiar y se quitaron del sitio.`,
    )
  }
  const logo =
    tieneLogo && borrador.estado === 'publicado'
      ? undefined
      : borrador.archivos.find(({ tipo, ruta }) => tipo === 'logo' && !heic.has(ruta))
  const urlLogo =
    logo && empresa
      ? await api.publicarLogo(empresa, logo.ruta).catch(async (causa) => {
          avisar.alerta('No se pudo poner tu logo en el sitio', {
            descripcion: await textoErrorSitioIA(causa),
          })
          return undefined
        })
      : undefined
  const publicacion = armarPublicacion(revision, urls, urlLogo)
  const cambiado = await api.publicar(borrador.id, publicacion)
  if (cambiado.length === 0) return true
  const seguir = await confirmar({
    titulo: 'Tu sitio cambió después de esta propuesta',
    texto: 'Si la publicas, toma el lugar de lo siguiente. Los diseños quedan en las versiones del editor.',
    lista: cambiado,
    accion: 'Publicar esta',
    regreso: 'Dejar la otra',
    destructiva: true,
  })
  if (!seguir) return false
  await api.publicar(borrador.id, publicacion, { encima: true })
  return true
}
