/*
 * Builds a home page in the same shape as a stored design, so that it can be read by the same
 * functions. The company's own kicker, title and subtitle go into the opening section; the rest is
 * fixed text or sections with empty content.
 */
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'

/** The home page of a restaurant that has designed none, around the few texts that it may have written. */
export function sitioPorOmision({ hero }: ContenidoEmpresa, ciudad: string | undefined): DocumentoSitio {
  // The order of the list is the order on the page. No section has an id, so `seccionesVisibles`
  // names them by type and place, "hero-0" and "propuesta-1". `datos` must be an object even when
  // empty, or the section would be dropped. A blank kicker counts as absent: with the city
  // "Puebla" it becomes "Bienvenido en Puebla".
  return {
    secciones: [
      {
        tipo: 'hero',
        datos: {
          kicker: textoDe(hero?.kicker) ?? (ciudad ? `Bienvenido en ${ciudad}` : 'Bienvenido'),
          titulo: hero?.title,
          subtitulo:
            textoDe(hero?.subtitle) ??
            'Pide en línea en un par de toques: a domicilio, para recoger o ven a visitarnos.',
          estilo: 'centrado',
          cta: 'menu',
        },
      },
      {
        tipo: 'propuesta',
        datos: {
          items: [
            {
              icono: 'Utensils',
              titulo: 'Para todos los gustos',
              texto: 'Un menú pensado para que siempre encuentres tu favorito.',
            },
            {
              icono: 'Flame',
              titulo: 'Al momento',
              texto: 'Preparamos tu pedido cuando lo ordenas, nunca antes.',
            },
            {
              icono: 'Bike',
              titulo: 'Hasta tu puerta',
              texto: 'Delivery rápido o recoge sin esperas en sucursal.',
            },
          ],
        },
      },
      { tipo: 'destacados', datos: {} },
      { tipo: 'resenas', datos: {} },
      { tipo: 'faq', datos: {} },
      {
        tipo: 'cta_final',
        datos: {
          titulo: '¿Se te antojó?',
          texto: 'Arma tu pedido en minutos o ven a visitarnos: siempre hay lugar para uno más.',
        },
      },
    ],
  }
}
