/*
 * Checks the search for a phrase across a restaurant's site with one design that holds it in
 * several places, both read and unread by visitors.
 */
import { expect, test } from 'vitest'
import { textosQueDicen } from '@/site/documento/textosQueDicen.ts'

test('what a site goes on promising is found where visitors read it, with the way to it', () => {
  const seccion = (tipo: string, datos: object, visible = true) => ({ id: tipo, tipo, datos, visible })
  const contenido = {
    // Its place on the page is the design's.
    hero: { title: 'Te lo llevamos' },
    faq: [{ q: '¿Reparten?', a: 'Sí, te lo llevamos.' }],
    sitio: {
      secciones: [
        seccion('hero', { titulo: 'Hola', imagen_url: '/fotos/te-lo-llevamos.jpg' }),
        seccion('propuesta', { items: [{ titulo: 'Te lo llevamos', texto: 'Caliente.' }] }),
        seccion('banner', { titulo: 'Te lo llevamos hoy' }, false),
      ],
    },
  }
  // The picture's address matches the pattern too but is no text, and the hidden banner is
  // skipped. Sections come before the general texts.
  expect(textosQueDicen(contenido, (texto) => /lo.llevamos/i.test(texto))).toEqual([
    { texto: 'Te lo llevamos', ruta: '/pos/sitio-web?editor=1&seccion=propuesta' },
    { texto: 'Sí, te lo llevamos.', ruta: '/pos/sitio-web?tab=textos' },
  ])
})
