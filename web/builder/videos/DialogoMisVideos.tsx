/*
 * Lists the uploaded videos as a grid of buttons and hands the address of the clicked one to
 * `onElegir`. The outer component mounts the inner one while `abierto` is true, so the reading
 * begins with the opening. While a listed video is queued or processing, the list asks to be read
 * again. Closing is left to the parent, also after a choice.
 */
import { Film } from 'lucide-react'
import { enProceso, listarVideos } from '@/builder/videos/videosSitio.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoMisVideosProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly onElegir: (url: string) => void
}

const CADA_MS = 3_000

/** The videos that were uploaded already, to pick from. */
export function DialogoMisVideos({ abierto, ...resto }: DialogoMisVideosProps) {
  return abierto && <VideosAbiertos {...resto} />
}

function VideosAbiertos({ onCerrar, onElegir }: Omit<DialogoMisVideosProps, 'abierto'>) {
  // `cadaMs` gives 3000 while at least one video is `en_fila` or `procesando`, and false once each
  // is `listo` or `error`. A missing list gives false too, as `undefined === true` does not hold.
  const { datos, falla } = useLectura({
    clave: ['mis-videos'],
    leer: listarVideos,
    alFallar: mensajeDeError,
    // Nobody else waits for one whose page was closed while it was sent.
    cadaMs: (leidos) => leidos?.some(enProceso) === true && CADA_MS,
  })
  // Null means that the answer is still awaited and shows the spinner. A failure without data
  // becomes an empty list, so that the spinner ends.
  const videos = datos ?? (falla ? [] : null)

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Tus videos"
      descripcion="Los videos que ya subiste. Elige uno."
    >
      {!videos && <Cargando />}
      {videos?.length === 0 && (
        <p className="py-8 text-center text-sm text-muted-foreground">Todavía no hay videos.</p>
      )}
      <div className="grid grid-cols-2 gap-3 p-1 sm:grid-cols-3">
        {videos?.map(({ id, nombre, estado, progreso, poster, url }) => {
          // Being ready is not enough: `url` is optional in the record, and without it there is
          // nothing to hand over. The same check in `onClick` narrows `url` to a string.
          const elegible = estado === 'listo' && url
          return (
            <button
              key={id}
              type="button"
              disabled={!elegible}
              onClick={() => elegible && onElegir(url)}
              className="grid min-w-0 gap-1 rounded-lg text-left text-sm hover:opacity-90"
            >
              <span className="relative grid aspect-video place-items-center overflow-hidden rounded-lg border bg-muted text-muted-foreground">
                {poster ? (
                  <img src={poster} alt="" loading="lazy" className="absolute size-full object-cover" />
                ) : (
                  <Film aria-hidden className="size-6" strokeWidth={1.5} />
                )}
                {estado !== 'listo' && (
                  <span className="absolute inset-0 grid place-items-center bg-card/85 p-2 text-center font-medium text-foreground">
                    {estado === 'error' ? 'Error' : `Procesando ${progreso}%`}
                  </span>
                )}
              </span>
              <span className="truncate">{nombre}</span>
            </button>
          )
        })}
      </div>
    </Dialogo>
  )
}
