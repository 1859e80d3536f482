/** What a site is made of, in the order in which new sections are offered. */
export const TIPOS_SECCION = [
  'hero',
  'propuesta',
  'destacados',
  'historia',
  'galeria',
  'menu_preview',
  'promocion',
  'resenas',
  'faq',
  'ubicacion',
  'cta_final',
  'texto',
  'banner',
] as const

export type TipoSeccion = (typeof TIPOS_SECCION)[number]
