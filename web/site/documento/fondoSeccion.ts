import { luminancia } from '@/core/tema/contraste.ts'
import type { EstiloSeccion, Tono } from '@/site/documento/DocumentoSitio.ts'
import { fuentesVideo } from '@/site/documento/fuentesVideo.ts'

const CAPA_MAXIMA = 95
/** Darker than this, a colour carries light text. */
const LUMINANCIA_DE_FONDO_OSCURO = 0.4

export function esColorHex(valor: unknown): valor is string {
  return typeof valor === 'string' && /^#[0-9a-f]{6}$/i.test(valor)
}

/** The point of a picture that stays in sight however it is cropped. */
export function focoImagen({ foco_x, foco_y }: EstiloSeccion): string {
  return `${entre(foco_x, 100) ?? 50}% ${entre(foco_y, 100) ?? 45}%`
}

/** The layer that dims a background so that text can be read over it. */
export function capaSuperpuesta(
  { capa_opacidad, capa_color }: EstiloSeccion,
  porOmision = 0,
): { backgroundColor: string; opacity: number } | null {
  const porciento = entre(capa_opacidad, CAPA_MAXIMA) ?? porOmision
  if (porciento === 0) return null
  return { backgroundColor: esColorHex(capa_color) ? capa_color : '#000000', opacity: porciento / 100 }
}

export function tonoSeccion(estilo: EstiloSeccion): Tono {
  const { tono, fondo, fondo_color } = estilo
  if (tono === 'claro' || tono === 'oscuro') return tono
  const soloColor = fondo === 'color' && esColorHex(fondo_color) && !capaSuperpuesta(estilo)
  return soloColor && luminancia(fondo_color) >= LUMINANCIA_DE_FONDO_OSCURO ? 'oscuro' : 'claro'
}

/** Whether the section lies on something else than the theme's own surface. */
export function tieneFondoPropio({ fondo = 'tema', fondo_color, fondo_imagen, fondo_video }: EstiloSeccion) {
  switch (fondo) {
    case 'tema':
      return false
    case 'color':
      return esColorHex(fondo_color)
    case 'imagen':
      return Boolean(fondo_imagen)
    default:
      return fuentesVideo(fondo_video) !== null
  }
}

function entre(valor: unknown, maximo: number): number | null {
  return typeof valor === 'number' && Number.isFinite(valor) ? Math.min(maximo, Math.max(0, valor)) : null
}
