/*
 * Shows the site's uploaded videos and photos and lets them be deleted. useBiblioteca supplies the
 * lists, sizes and usage to both sections, which only report what was pressed. Each deletion goes
 * through `borrar`, which reads the library anew afterwards, as does an upload of a photo.
 */
import { FotosDelSitio } from '@/builder/biblioteca/FotosDelSitio.tsx'
import { useBiblioteca } from '@/builder/biblioteca/useBiblioteca.ts'
import { VideosDelSitio } from '@/builder/biblioteca/VideosDelSitio.tsx'
import { borrarFotoSitio } from '@/builder/fotos/fotosSitio.ts'
import { borrarVideo } from '@/builder/videos/videosSitio.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

/** Everything that was uploaded for the site: how much it takes, what is in use, and a way to be rid of it. */
export function BibliotecaMedios({ empresa }: { readonly empresa: string }) {
  const { falla, fotos, pesos, videos, estaEnSitio, recargar } = useBiblioteca(empresa)

  // `hacer` is the deletion itself, handed over as a function so that nothing is deleted before
  // the question is answered. `enUso` changes only the warning: what the site shows can be deleted
  // too.
  async function borrar(cual: 'esta foto' | 'este video', enUso: boolean, hacer: () => Promise<void>) {
    const seguro = await confirmar({
      titulo: `¿Borrar ${cual}?`,
      texto: enUso
        ? 'Está en tu sitio (publicado o en el borrador). Si la borras, esa sección se quedará sin ella. No se puede deshacer.'
        : 'Se borra para siempre. No se puede deshacer.',
      accion: 'Borrar',
      destructiva: true,
    })
    if (!seguro) return
    try {
      // Success is told and the lists are read anew only after this has finished. If it fails, the
      // error is shown and the lists stay as they are.
      await hacer()
      avisar.exito(cual === 'esta foto' ? 'Foto borrada' : 'Video borrado')
      recargar()
    } catch (fallo) {
      avisar.error(mensajeDeError(fallo))
    }
  }

  return (
    <div className="grid grid-cols-1 gap-8 sm:gap-5">
      <AvisoDeLectura falla={falla} />
      <VideosDelSitio
        videos={videos}
        estaEnSitio={estaEnSitio}
        onBorrar={(video) => void borrar('este video', estaEnSitio(video), () => borrarVideo(video.id))}
      />
      <FotosDelSitio
        empresa={empresa}
        fotos={fotos}
        pesos={pesos}
        estaEnSitio={estaEnSitio}
        onBorrar={(foto) =>
          void borrar('esta foto', estaEnSitio(foto), () => borrarFotoSitio(empresa, foto.url))
        }
        onSubida={recargar}
      />
    </div>
  )
}
