import { useEffect } from 'react'
import { idDeFoto } from '@/builder/biblioteca/medidasMedios.ts'
import { pesosFotosSitio } from '@/builder/biblioteca/pesosFotosSitio.ts'
import { listarFotosSitio } from '@/builder/fotos/fotosSitio.ts'
import { cargarEstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import { enProceso, listarVideos } from '@/builder/videos/videosSitio.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

const CADA_MS = 3_000

async function leerFotos(empresa: string) {
  const [fotos, pesos, { borrador, publicado }, platillos] = await Promise.all([
    listarFotosSitio(empresa),
    pesosFotosSitio(empresa),
    cargarEstadoSitio(empresa),
    // A generated site shares its photos with the dishes that were read with it.
    clienteBackend
      .from('products')
      .select('image_url')
      .eq('company_id', empresa)
      .like('image_url', '%/sitio/%')
      .throwOnError(),
  ])
  return { fotos, pesos, sitio: JSON.stringify([borrador, publicado, platillos.data]) }
}

/** What the restaurant has uploaded for its site, and what of it the site shows or its draft would. */
export function useBiblioteca(empresa: string) {
  const fotos = useLectura({ clave: ['biblioteca-fotos', empresa], leer: () => leerFotos(empresa) })
  const videos = useLectura({
    clave: ['biblioteca-videos', empresa],
    leer: listarVideos,
    cadaMs: (leidos) => leidos?.some(enProceso) === true && CADA_MS,
  })
  const { falla, causa } = fotos
  useEffect(() => {
    if (falla) avisar.error(mensajeDeError(causa))
  }, [falla, causa])

  const sitio = fotos.datos?.sitio ?? ''
  return {
    falla,
    fotos: fotos.datos?.fotos,
    pesos: fotos.datos?.pesos ?? {},
    // Without the service that keeps them there are none.
    videos: videos.datos ?? (videos.falla ? [] : undefined),
    /** Whether a section of the site or of its draft holds it, in any width. */
    estaEnSitio: (medio: { readonly id: string } | { readonly url: string }) =>
      sitio.includes('id' in medio ? medio.id : idDeFoto(medio.url)),
    recargar: () => void Promise.all([fotos.cargar(), videos.cargar()]),
  }
}
