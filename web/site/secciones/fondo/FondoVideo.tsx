import { useEffect, useRef, useState } from 'react'
import { type FuentesVideo, fuentesVideo } from '@/site/documento/fuentesVideo.ts'

interface FondoVideoProps {
  /** The video as the design names it. */
  readonly src: unknown
  readonly foco?: string
}

const LLENA = 'absolute inset-0 size-full object-cover'
const VENTANA_ANGOSTA = 900
/** How much of the video has to be in sight for it to play. */
const PARTE_VISIBLE = 0.05

/** A silent film that runs behind a section for as long as it is in sight. */
export function FondoVideo({ src, foco = '50% 50%' }: FondoVideoProps) {
  const fuentes = fuentesVideo(src)
  if (!fuentes) return null
  return <Pelicula key={fuentes.v1080} {...fuentes} foco={foco} />
}

function Pelicula({ v720, v1080, poster, foco }: FuentesVideo & { readonly foco: string }) {
  const marco = useRef<HTMLDivElement>(null)
  const video = useRef<HTMLVideoElement>(null)
  const [direccion, setDireccion] = useState<string | null>(null)

  // The editor draws the page into a frame: the frame's own window knows how wide it is.
  useEffect(() => {
    const ventana = marco.current?.ownerDocument.defaultView
    if (ventana) setDireccion(elegirVideo(v720, v1080, ventana))
  }, [v720, v1080])

  useEffect(() => {
    const pelicula = video.current
    const Vigia = pelicula?.ownerDocument.defaultView?.IntersectionObserver
    if (!direccion || !pelicula || !Vigia) return
    const vigia = new Vigia(
      ([entrada]) => {
        // A browser that saves power refuses to play; the poster stays.
        if (entrada?.isIntersecting) pelicula.play().catch(() => {})
        else pelicula.pause()
      },
      { threshold: PARTE_VISIBLE },
    )
    vigia.observe(pelicula)
    return () => vigia.disconnect()
  }, [direccion])

  return (
    <div ref={marco} aria-hidden className="absolute inset-0">
      {poster && <img src={poster} alt="" className={LLENA} style={{ objectPosition: foco }} />}
      {direccion && (
        <video
          ref={video}
          src={direccion}
          poster={poster ?? undefined}
          autoPlay
          muted
          loop
          playsInline
          preload="auto"
          disablePictureInPicture
          className={LLENA}
          style={{ objectPosition: foco }}
        />
      )}
    </div>
  )
}

/** The video to load; null where the poster has to do: for whoever wants less motion or pays for every megabyte. */
function elegirVideo(v720: string, v1080: string, ventana: Window): string | null {
  const conexion = (ventana.navigator as { connection?: { saveData?: boolean } }).connection
  if (conexion?.saveData || ventana.matchMedia('(prefers-reduced-motion: reduce)').matches) return null
  return ventana.innerWidth < VENTANA_ANGOSTA ? v720 : v1080
}
