/*
 * Lists the site's videos with poster, name, length and size, and covers those that are not ready
 * with their progress or error. The list and the usage come from the parent, which also carries
 * out the deletion. Videos cannot be added here, as the heading explains. The texts under each
 * video come from medidasDe, the cover from EstadoDelVideo.
 */
import { Film, LoaderCircle, Trash2 } from 'lucide-react'
import { EnTuSitio } from '@/builder/biblioteca/EnTuSitio.tsx'
import { formatoMB, pesoDeVideo } from '@/builder/biblioteca/medidasMedios.ts'
import type { RegistroVideo } from '@/builder/videos/videosSitio.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

interface VideosDelSitioProps {
  /** Nothing while they are read. */
  readonly videos: readonly RegistroVideo[] | undefined
  /**
   * Asked for each video on each render, so it should answer at once from what is already loaded.
   */
  readonly estaEnSitio: (video: RegistroVideo) => boolean
  /**
   * Also offered for a video that is still waiting or has failed, so that it does not stay in the
   * list for good.
   */
  readonly onBorrar: (video: RegistroVideo) => void
}

export function VideosDelSitio({ videos, estaEnSitio, onBorrar }: VideosDelSitioProps) {
  // Zero both while loading and for an empty list. The two are told apart below by whether
  // `videos` is there.
  const cuantos = videos?.length ?? 0
  // Undefined while the videos are read. That never reaches the heading, which names the total
  // only when there is at least one video.
  const total = videos?.reduce((suma, video) => suma + pesoDeVideo(video), 0)
  return (
    <Seccion
      titulo={
        <>
          <Film aria-hidden className="size-5 text-muted-foreground" strokeWidth={1.75} />
          Videos
        </>
      }
      descripcion={`Fondos animados. Se suben desde el editor (Diseño → Fondo → Video). ${cuantos > 0 ? `${cuantos === 1 ? '1 video' : `${cuantos} videos`} · ${formatoMB(total)}` : ''}`}
    >
      {!videos && <Cargando />}
      {videos && cuantos === 0 && (
        <p className="py-6 text-center text-sm text-muted-foreground">Todavía no subes videos.</p>
      )}
      {videos && cuantos > 0 && (
        <ul className="grid grid-cols-1 gap-3 @md:grid-cols-2 @3xl:grid-cols-3">
          {videos.map((video) => (
            <li key={video.id} className="min-w-0 overflow-hidden rounded-xl border">
              <div className="relative aspect-video bg-muted">
                {video.poster && (
                  <img
                    src={urlArchivo(video.poster)}
                    alt=""
                    loading="lazy"
                    decoding="async"
                    className="size-full object-cover"
                  />
                )}
                <EstadoDelVideo video={video} />
                {estaEnSitio(video) && <EnTuSitio />}
              </div>
              <div className="flex items-center gap-2 py-1 pl-3">
                <div className="min-w-0 flex-1">
                  <p className="truncate text-sm font-medium">{video.nombre}</p>
                  <p className="text-xs text-muted-foreground tabular-nums">{medidasDe(video)}</p>
                </div>
                <BotonIcono
                  icono={Trash2}
                  etiqueta={`Borrar ${video.nombre}`}
                  onClick={() => onBorrar(video)}
                />
              </div>
            </li>
          ))}
        </ul>
      )}
    </Seccion>
  )
}

/**
 * Builds the line from up to three parts. A ready video of 12.4 seconds gives '12 s · ', then its
 * size, then the original's size in brackets if that is known. One that is waiting and has no
 * length yet gives only '—'.
 */
export function medidasDe(video: RegistroVideo): string {
  const { duracion, estado, bytes_original } = video
  // Sizes are named only for a ready video. Before that a dash takes their place, even if the
  // original's size is already known.
  const listo = estado === 'listo'
  return [
    duracion ? `${Math.round(duracion)} s · ` : '',
    listo ? formatoMB(pesoDeVideo(video)) : '—',
    listo && bytes_original ? ` (original ${formatoMB(bytes_original)})` : '',
  ].join('')
}

/**
 * Lies over the whole poster, inside the positioned box that the list draws around each video.
 */
function EstadoDelVideo({ video: { estado, progreso, error } }: { readonly video: RegistroVideo }) {
  // A ready video has no cover, so its poster is seen clearly. Of the other states, 'error' shows
  // the stored message, and the rest share the spinner and the bar. A waiting video differs only
  // in its words: 'En espera…' instead of the percentage.
  if (estado === 'listo') return null
  return (
    <div className="absolute inset-0 grid place-content-center justify-items-center gap-2 bg-card/85 p-4 text-center text-sm font-medium">
      {estado === 'error' ? (
        <p className="text-destructive">{error}</p>
      ) : (
        <>
          <LoaderCircle aria-hidden className="size-6 animate-spin" />
          {estado === 'en_fila' ? 'En espera…' : `Optimizando ${progreso}%`}
          <BarraAvance valor={progreso} className="w-40" />
        </>
      )}
    </div>
  )
}
