/*
 * Holds what the builder says about each type of section and how many sections a page may have.
 * The two records are keyed by TipoSeccion, so a new type does not compile until it has a name and
 * a description.
 */
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'

/**
 * The limit itself is allowed: a page of 20 can take no more, and the 21st is what validation
 * reports.
 */
export const MAX_SECCIONES = 20

/** Types that a page holds once. */
export const SECCIONES_UNICAS: readonly TipoSeccion[] = ['hero']

export const NOMBRE_SECCION: Readonly<Record<TipoSeccion, string>> = {
  hero: 'Portada',
  propuesta: 'Lo que nos distingue',
  destacados: 'Platillos destacados',
  historia: 'Nuestra historia',
  galeria: 'Galería de fotos',
  menu_preview: 'Vista del menú',
  promocion: 'Promoción',
  resenas: 'Reseñas',
  faq: 'Preguntas frecuentes',
  ubicacion: 'Ubicación y horario',
  cta_final: 'Invitación final',
  texto: 'Bloque de texto',
  banner: 'Banner con foto o video',
}

export const DESCRIPCION_SECCION: Readonly<Record<TipoSeccion, string>> = {
  hero: 'La primera pantalla: título, foto o fondo y botón.',
  propuesta: '3 o 4 puntos con ícono: por qué elegirte.',
  destacados: 'Tus platillos marcados como destacados.',
  historia: 'Texto y foto sobre el lugar.',
  galeria: 'De 3 a 9 fotos.',
  menu_preview: 'Categorías y platillos del menú.',
  promocion: 'Una oferta con su botón.',
  resenas: 'Tus reseñas de Google.',
  faq: 'Las preguntas de la pestaña Textos.',
  ubicacion: 'Direcciones y horarios de tus sucursales.',
  cta_final: 'Cierre con botón para pedir.',
  texto: 'Título y párrafos libres, con botón opcional.',
  banner: 'Banda grande con foto, video o color y un mensaje.',
}

/** A stored document may hold a type that this version does not know. */
export function nombreDeSeccion(tipo: string): string {
  // Asks for an own key, since a stored type such as "toString" would otherwise find an inherited
  // member. An unknown "carrusel" is shown as "carrusel".
  return Object.hasOwn(NOMBRE_SECCION, tipo) ? NOMBRE_SECCION[tipo as TipoSeccion] : tipo
}
