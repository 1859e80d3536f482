/*
 * Supplies the first contents of a new section and recognises the sentences in them that speak to
 * the owner. The two halves depend on each other: esInstruccion looks for fixed phrases inside a
 * text, so a phrase reworded in the switch has to be reworded in the list as well, or the sample
 * would pass for the owner's own words. The contents are built anew at each call, so two sections
 * do not share them.
 */
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'

/**
 * What of these texts is said to the owner, and not yet to his guests: the rest could be published as it is, since many will do
 * so.
 */
const PARA_EL_DUENO = [
  'Describe aquí tu oferta.',
  'Cuéntale aquí a tus clientes',
  'Un título para este bloque',
  'Escribe aquí lo que quieras contar.',
  'Un mensaje que se vea en grande',
  'Ideal con una foto o un video de fondo.',
]

/** Whether a text still tells the owner what to write in its place. */
export const esInstruccion = (texto: unknown): boolean =>
  typeof texto === 'string' && PARA_EL_DUENO.some((frase) => texto.includes(frase))

/** What a new section holds. */
export function datosPorOmision(tipo: TipoSeccion, restaurante: string): DatosSeccion {
  // A name of blanks alone counts as none: " " becomes "nuestro restaurante", which also fits in
  // the middle of the sentence under historia.
  const nombre = restaurante.trim() || 'nuestro restaurante'
  switch (tipo) {
    case 'hero':
      return {
        kicker: 'Bienvenidos',
        titulo: nombre,
        subtitulo: 'Comida hecha con cariño, para disfrutar aquí o llevar a casa.',
        estilo: 'imagen_completa',
        cta: 'pedir',
      }
    case 'propuesta':
      // Three points are the fewest that validation accepts for this section, so it is complete as
      // it comes.
      return {
        titulo: '¿Por qué elegirnos?',
        items: [
          {
            icono: 'ChefHat',
            titulo: 'Recetas de la casa',
            texto: 'Preparamos todo al momento con ingredientes frescos.',
          },
          {
            icono: 'Clock',
            titulo: 'Listo a tiempo',
            texto: 'Tu pedido sale rápido, sin sacrificar el sabor.',
          },
          { icono: 'Heart', titulo: 'Atención cercana', texto: 'Te tratamos como en casa, cada visita.' },
        ],
      }
    case 'destacados':
      return { titulo: 'Los favoritos', subtitulo: 'Empieza por aquí.' }
    case 'historia':
      // The first paragraph could be published; the second holds a phrase from the list, which is
      // enough to mark the whole text as a sample.
      return {
        titulo: 'Nuestra historia',
        texto: `En ${nombre} cocinamos lo que nos gusta comer.\n\nCuéntale aquí a tus clientes cómo empezó todo.`,
      }
    case 'galeria':
      // Starts below the 3 photos that validation asks for, so the owner has to add some before
      // publishing.
      return { titulo: 'Así se vive', imagenes: [] }
    case 'menu_preview':
      return { titulo: 'Nuestro menú', subtitulo: 'Elige y pide en línea.' }
    case 'promocion':
      return {
        titulo: 'Promoción de la semana',
        texto: 'Describe aquí tu oferta.',
        cta_texto: 'Pedir ahora',
        cta: 'pedir',
      }
    case 'resenas':
      return { titulo: 'Lo que dicen de nosotros' }
    case 'faq':
      return { titulo: 'Preguntas frecuentes' }
    case 'ubicacion':
      return { titulo: 'Visítanos', texto: 'Te esperamos.' }
    case 'cta_final':
      return {
        titulo: '¿Se te antojó?',
        texto: 'Pide en línea en un par de toques.',
        cta: 'pedir',
      }
    case 'texto':
      // Title and text are each recognised as samples, the text by its first sentence alone.
      return {
        titulo: 'Un título para este bloque',
        texto: 'Escribe aquí lo que quieras contar.\n\nDeja una línea vacía entre párrafos.',
      }
    case 'banner':
      return {
        kicker: 'Nuevo',
        titulo: 'Un mensaje que se vea en grande',
        texto: 'Ideal con una foto o un video de fondo.',
        cta: 'pedir',
        cta_texto: 'Pedir ahora',
      }
  }
}
