import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { capaSuperpuesta, esColorHex, focoImagen } from '@/site/documento/fondoSeccion.ts'
import { FondoVideo } from '@/site/secciones/fondo/FondoVideo.tsx'
import { ImagenSitio } from '@/site/secciones/piezas/ImagenSitio.tsx'

interface CapaFondoSeccionProps {
  readonly estilo: EstiloSeccion
  /** Shown where the style names no picture, and until a video runs. */
  readonly imagenRespaldo?: unknown
  /** How much the background is dimmed, in percent, unless the style says it. */
  readonly capaPorOmision?: number
}

/** What lies behind a section: colour, picture or video, and the layer that dims it. */
export function CapaFondoSeccion({ estilo, imagenRespaldo, capaPorOmision = 0 }: CapaFondoSeccionProps) {
  const { fondo, fondo_color, fondo_imagen, fondo_video } = estilo
  const foco = focoImagen(estilo)
  const imagen = fondo === 'imagen' ? fondo_imagen || imagenRespaldo : imagenRespaldo
  const capa = capaSuperpuesta(estilo, capaPorOmision)
  return (
    <div aria-hidden className="absolute inset-0 -z-10 overflow-hidden">
      {fondo === 'color' && esColorHex(fondo_color) && (
        <div className="absolute inset-0" style={{ backgroundColor: fondo_color }} />
      )}
      {(fondo === 'imagen' || (fondo === 'video' && Boolean(imagen))) && (
        <ImagenSitio src={imagen} alt="" foco={foco} sizes="100vw" className="absolute inset-0 size-full" />
      )}
      {fondo === 'video' && <FondoVideo src={fondo_video} foco={foco} />}
      {capa && <div data-sitio-capa className="absolute inset-0" style={capa} />}
    </div>
  )
}
