import { useRef, useState } from 'react'
import { SEGUNDOS_VIDEO } from '@/builder/videos/videosSitio.ts'
import { useVistaDeImagen } from '@/core/imagenes/useVistaDeImagen.ts'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoTramoVideoProps {
  readonly file: File
  /** Gets the second from which on the site shows the video. */
  readonly onListo: (inicio: number) => void
  readonly onCerrar: () => void
}

/** A little more than what the site repeats is not worth a choice. */
const SIN_ELEGIR = SEGUNDOS_VIDEO + 0.5
/** Leads a player to the end of a recording that does not tell its length, where it finds out. */
const HASTA_EL_FINAL = 1e9

/** Lets people see their video before it is sent, and choose which part of a long one the site repeats. */
export function DialogoTramoVideo({ file, onListo, onCerrar }: DialogoTramoVideoProps) {
  const direccion = useVistaDeImagen(file)
  const video = useRef<HTMLVideoElement>(null)
  const [duracion, setDuracion] = useState<number | null>(null)
  const [inicio, setInicio] = useState(0)
  // A phone's video may be in a form that only the server can read.
  const [ilegible, setIlegible] = useState(false)
  const largo = duracion !== null && duracion > SIN_ELEGIR

  function mover(segundo: number): void {
    setInicio(segundo)
    if (video.current) video.current.currentTime = segundo
  }

  return (
    <Dialogo
      abierto
      firme
      onCambio={onCerrar}
      titulo="Tu video de fondo"
      descripcion={`${
        largo
          ? `Dura ${Math.round(duracion)} s. Elige desde dónde empiezan los ${SEGUNDOS_VIDEO} s que se repetirán en tu sitio.`
          : 'Se repetirá en bucle, sin sonido.'
      } Lo optimizamos para que cargue rápido en celular y computadora.`}
      pie={
        <>
          <Button variant="outline" onClick={onCerrar}>
            Cancelar
          </Button>
          <Button disabled={duracion === null && !ilegible} onClick={() => onListo(largo ? inicio : 0)}>
            Subir y optimizar
          </Button>
        </>
      }
    >
      <div className="grid gap-4">
        {ilegible ? (
          <p className="rounded-xl bg-muted p-4 text-sm text-pretty">
            Este navegador no puede mostrar el video. Puedes subirlo así: se usarán sus primeros{' '}
            {SEGUNDOS_VIDEO} s.
          </p>
        ) : (
          <video
            ref={video}
            src={direccion ?? undefined}
            muted
            playsInline
            autoPlay
            loop
            aria-label="Vista previa del video"
            className="aspect-video w-full rounded-xl bg-black object-contain"
            onError={() => setIlegible(true)}
            onDurationChange={({ currentTarget }) => {
              if (Number.isFinite(currentTarget.duration)) setDuracion(currentTarget.duration)
              else if (currentTarget.duration > 0) currentTarget.currentTime = HASTA_EL_FINAL
            }}
            onTimeUpdate={({ currentTarget }) => {
              const { currentTime } = currentTarget
              // Where a video ends it begins again at its own beginning.
              if (largo && (currentTime < inicio - 1 || currentTime >= inicio + SEGUNDOS_VIDEO)) {
                currentTarget.currentTime = inicio
              }
            }}
          />
        )}
        {largo && (
          <div>
            <p className="flex justify-between text-sm tabular-nums">
              <span>Empieza en {inicio} s</span>
              <span>termina en {Math.round(Math.min(duracion, inicio + SEGUNDOS_VIDEO))} s</span>
            </p>
            <input
              type="range"
              aria-label="Inicio del tramo"
              min={0}
              max={Math.max(0, Math.floor(duracion - SEGUNDOS_VIDEO))}
              step={1}
              value={inicio}
              onChange={({ target }) => mover(target.valueAsNumber)}
              className="h-11 w-full cursor-pointer accent-primary"
            />
          </div>
        )}
        <ul className="grid gap-1 text-sm text-muted-foreground">
          <li>• Sin sonido y en bucle</li>
          <li>• Versiones 1080p y 720p</li>
          <li>• Portada para celulares que ahorran datos</li>
        </ul>
      </div>
    </Dialogo>
  )
}
