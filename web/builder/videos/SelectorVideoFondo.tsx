/*
 * Shows a section's background video and lets people upload another, pick one sent before, or
 * remove it. A new file passes the size check, then the dialog that finds its start, then `subir`,
 * which calls `onElegir` when the video is ready; a picked one goes to `onElegir` at once. The
 * value stays with the parent: this field keeps the file that waits for its start and whether the
 * list is open. A running upload covers the preview and disables the buttons, while the old value
 * stays until a new address arrives.
 */
import { Check, Film, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { DialogoMisVideos } from '@/builder/videos/DialogoMisVideos.tsx'
import { DialogoTramoVideo } from '@/builder/videos/DialogoTramoVideo.tsx'
import { type AvanceDeVideo, useSubirVideo } from '@/builder/videos/useSubirVideo.ts'
import { PESO_MAXIMO_VIDEO } from '@/builder/videos/videosSitio.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { fuentesVideo } from '@/site/documento/fuentesVideo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { Button } from '@/ui/Button.tsx'

interface SelectorVideoFondoProps {
  readonly valor: string | undefined
  /**
   * Nothing removes the video. It may be called long after a file was chosen: it must change nothing but this video.
   */
  readonly onElegir: (url: string | undefined) => void
  /** Names the field, which then shows an upload that began before it was here. */
  readonly lugar?: string
}

/** The video that plays behind a section. */
export function SelectorVideoFondo({ valor, onElegir, lugar }: SelectorVideoFondoProps) {
  // The file between being chosen and being sent. While it is set, the dialog for its start is on
  // screen.
  const [porRecortar, setPorRecortar] = useState<File | null>(null)
  const [eligiendo, setEligiendo] = useState(false)
  // `subir` keeps the `onElegir` of the render in which it was called and uses that one at the
  // end, even if the parent has passed another since or the field has gone.
  const { avance, subir } = useSubirVideo(onElegir, lugar)
  // Falsy for a value in which no video is recognised, not just for a missing one: "Sin video"
  // then shows and "Quitar" does not.
  const fuentes = fuentesVideo(valor)
  // Blocks uploading, picking and removing alike. Otherwise an upload that ends later would
  // replace what was picked or removed meanwhile.
  const ocupado = avance !== null

  // A file of exactly the limit, 95 * 1024 ** 2 = 99,614,720 bytes, still passes. Refusing here
  // spares people the dialog; `subirVideoFondo` checks the same limit again.
  function recibir(archivo: File): void {
    if (archivo.size > PESO_MAXIMO_VIDEO) avisar.error('El video pesa más de 95 MB.')
    else setPorRecortar(archivo)
  }

  return (
    <fieldset className="grid min-w-0 gap-3">
      <legend className="sr-only">Video de fondo</legend>
      <div className="relative grid aspect-video place-items-center overflow-hidden rounded-xl border bg-card text-muted-foreground">
        {!fuentes && !avance && (
          <span className="grid justify-items-center gap-1.5 text-sm">
            <Film aria-hidden className="size-7" strokeWidth={1.5} />
            Sin video
          </span>
        )}
        {fuentes?.poster && (
          <Foto
            url={fuentes.poster}
            medida={640}
            className="absolute size-full object-cover"
            repuesto={<Film aria-label="No se pudo mostrar" className="size-7" strokeWidth={1.5} />}
          />
        )}
        {fuentes && !fuentes.poster && (
          <video
            src={fuentes.v720}
            muted
            playsInline
            autoPlay
            loop
            className="absolute size-full object-cover"
          />
        )}
        {fuentes && !avance && (
          <span className="absolute top-2 left-2 flex items-center gap-1 rounded-full bg-card/90 px-2 py-0.5 text-xs font-medium text-foreground">
            <Check aria-hidden className="size-3.5 text-success" /> Listo
          </span>
        )}
        {avance && <Avance {...avance} />}
      </div>
      <div className="flex flex-wrap gap-2">
        <BotonArchivo
          nombre="Video de fondo"
          accept="video/mp4,video/quicktime,video/webm,video/*"
          variant="outline"
          className="grow"
          disabled={ocupado}
          onElegir={([archivo]) => recibir(archivo)}
        >
          Subir video
        </BotonArchivo>
        <Button variant="outline" className="grow" disabled={ocupado} onClick={() => setEligiendo(true)}>
          Mis videos
        </Button>
        {fuentes && (
          <Button variant="ghost" disabled={ocupado} onClick={() => onElegir(undefined)}>
            Quitar
          </Button>
        )}
      </div>
      <p className="text-sm text-pretty text-muted-foreground">
        MP4, MOV o WebM de hasta 95 MB. Se usan 20 s, sin sonido.
      </p>
      {porRecortar && (
        <DialogoTramoVideo
          file={porRecortar}
          onCerrar={() => setPorRecortar(null)}
          onListo={(inicio) => {
            // Closes the dialog first. `porRecortar` on the next line is still the file, because
            // setting the state changes the next render and not this constant.
            setPorRecortar(null)
            subir(porRecortar, inicio)
          }}
        />
      )}
      <DialogoMisVideos
        abierto={eligiendo}
        onCerrar={() => setEligiendo(false)}
        onElegir={(url) => {
          onElegir(url)
          setEligiendo(false)
        }}
      />
    </fieldset>
  )
}

/**
 * The percentage runs twice: from 0 to 100 for the sending, then by the service's own progress for
 * the processing. It may therefore drop when `fase` changes, and the title tells which of the two
 * it measures.
 */
function Avance({ fase, porciento }: AvanceDeVideo) {
  const subiendo = fase === 'subiendo'
  const titulo = subiendo ? 'Subiendo…' : 'Optimizando el video…'
  return (
    <div className="absolute inset-0 grid place-content-center justify-items-center gap-2 bg-card/90 p-4 text-center text-sm font-medium text-foreground">
      <LoaderCircle aria-hidden className="size-6 animate-spin" />
      <span role="status">{titulo}</span>
      <span className="flex items-center gap-2 text-xs tabular-nums">
        <BarraAvance valor={porciento} aria-label={titulo} className="w-36" /> {porciento}%
      </span>
      {!subiendo && (
        <span className="text-xs font-normal text-pretty text-muted-foreground">
          Puedes seguir editando; tarda menos de un minuto.
        </span>
      )}
    </div>
  )
}
