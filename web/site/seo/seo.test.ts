/*
 * Checks how page and restaurant data combine into a title and tags, without rendering anything.
 */
import { expect, test } from 'vitest'
import { metadatos } from '@/site/seo/metadatos.ts'

const SITIO = {
  nombre: 'Comal',
  descripcion: 'Cocina de humo',
  imagen: '/logo.png',
  origen: 'https://comal.test',
}

// In order: no title, a plain one, one that already holds the restaurant's name and so is not
// given it twice, and a nameless restaurant.
test.each([
  [undefined, 'Comal', 'Comal'],
  ['Menú', 'Comal', 'Menú | Comal'],
  ['Comal — Centro', 'Comal', 'Comal — Centro'],
  ['Contacto', '', 'Contacto | Tavrix'],
])('the page %s of "%s" is called "%s"', (title, nombre, esperado) => {
  expect(metadatos({ title }, { ...SITIO, nombre }).titulo).toBe(esperado)
})

test('what a page leaves out the restaurant says, and what nobody knows is not written', () => {
  // Keys each tag by its name, dropping whether it was a "property" or a "name".
  const de = (...datos: Parameters<typeof metadatos>) =>
    Object.fromEntries(metadatos(...datos).etiquetas.map(([, clave, contenido]) => [clave, contenido]))
  expect(de({ path: '/menu', image: 'https://fotos.test/taco.jpg' }, SITIO)).toMatchObject({
    description: 'Cocina de humo',
    'og:image': 'https://fotos.test/taco.jpg',
    'og:url': 'https://comal.test/menu',
  })
  expect(de({}, SITIO)['og:image']).toBe('https://comal.test/logo.png')
  const sinNada = de({}, { ...SITIO, descripcion: undefined, imagen: undefined })
  // Exact keys, in order: an empty description or picture tag would fail here.
  expect(Object.keys(sinNada)).toEqual(['og:title', 'twitter:title', 'og:site_name'])
})
