import type { ComponentType } from 'react'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { SeccionBanner } from '@/site/secciones/tipos/SeccionBanner.tsx'
import { SeccionCtaFinal } from '@/site/secciones/tipos/SeccionCtaFinal.tsx'
import { SeccionDestacados } from '@/site/secciones/tipos/SeccionDestacados.tsx'
import { SeccionFaq } from '@/site/secciones/tipos/SeccionFaq.tsx'
import { SeccionGaleria } from '@/site/secciones/tipos/SeccionGaleria.tsx'
import { SeccionHero } from '@/site/secciones/tipos/SeccionHero.tsx'
import { SeccionHistoria } from '@/site/secciones/tipos/SeccionHistoria.tsx'
import { SeccionMenu } from '@/site/secciones/tipos/SeccionMenu.tsx'
import { SeccionPromocion } from '@/site/secciones/tipos/SeccionPromocion.tsx'
import { SeccionPropuesta } from '@/site/secciones/tipos/SeccionPropuesta.tsx'
import { SeccionResenas } from '@/site/secciones/tipos/SeccionResenas.tsx'
import { SeccionTexto } from '@/site/secciones/tipos/SeccionTexto.tsx'
import { SeccionUbicacion } from '@/site/secciones/tipos/SeccionUbicacion.tsx'

/** What draws each type of section. */
export const SECCIONES_RENDER: Readonly<Record<TipoSeccion, ComponentType<SeccionProps>>> = {
  hero: SeccionHero,
  propuesta: SeccionPropuesta,
  destacados: SeccionDestacados,
  historia: SeccionHistoria,
  galeria: SeccionGaleria,
  menu_preview: SeccionMenu,
  promocion: SeccionPromocion,
  resenas: SeccionResenas,
  faq: SeccionFaq,
  ubicacion: SeccionUbicacion,
  cta_final: SeccionCtaFinal,
  texto: SeccionTexto,
  banner: SeccionBanner,
}

/** Sections that draw their background themselves. */
export const SECCIONES_CON_FONDO_PROPIO: ReadonlySet<TipoSeccion> = new Set<TipoSeccion>(['hero', 'banner'])
