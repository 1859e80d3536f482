/*
 * Checks how the media library names, measures, lists and deletes what a restaurant has uploaded.
 * The pure helpers are called with plain values. Listing, weighing and deleting run against a
 * pretended backend, whose handlers are keyed by table or bucket and keep the body of a request in
 * a local variable for the test to compare. The globals are restored after each test, so a backend
 * set up in one does not answer in the next.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatoMB, idDeFoto } from '@/builder/biblioteca/medidasMedios.ts'
import { pesosFotosSitio } from '@/builder/biblioteca/pesosFotosSitio.ts'
import { medidasDe } from '@/builder/biblioteca/VideosDelSitio.tsx'
import { borrarFotoSitio, listarFotosSitio } from '@/builder/fotos/fotosSitio.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

afterEach(() => vi.unstubAllGlobals())

// Zero and undefined are both falsy and give the dash. 1_572_864 / 1_048_576 is 1.5. Exactly 10 MB
// is not above the limit and keeps its decimal, while one byte more drops it.
test.each([
  [0, '—'],
  [undefined, '—'],
  [1_572_864, '1.5 MB'],
  [10_485_760, '10.0 MB'],
  [10_485_761, '10 MB'],
])('%s bytes read %s', (bytes, texto) => expect(formatoMB(bytes)).toBe(texto))

test('a photo is known by the name that its widths share', () => {
  // The id ends before the width: "-1280.webp" is cut off. An address without that pattern stands
  // for itself.
  const url = '/storage/v1/object/public/company-assets/e1/branding/sitio-ab12-1280.webp'
  expect([idDeFoto(url), idDeFoto('https://otra.test/foto.jpg')]).toEqual([
    'sitio-ab12',
    'https://otra.test/foto.jpg',
  ])
})

test('a video tells its size once it is ready', () => {
  const video = {
    id: 'v',
    nombre: 'Trompo',
    progreso: 40,
    duracion: 12.4,
    pesos: { a: 1_048_576, b: 524_288 },
  }
  // While the video is being processed the dash stands, although its weights are there already.
  expect(medidasDe({ ...video, estado: 'procesando', bytes_original: 9 })).toBe('12 s · —')
  // The weights add up to 1_572_864 bytes, so 1.5 MB; the original is over ten and is shown
  // without a decimal.
  expect(medidasDe({ ...video, estado: 'listo', bytes_original: 20_971_520 })).toBe(
    '12 s · 1.5 MB (original 20 MB)',
  )
})

test('photos of a generated site are there too, and go from where they lie', async () => {
  let borrados: unknown
  const id = '0f8fad5b-d9cb-469f-a165-70867728950e'
  let originales: unknown
  fingirBackend({
    sitio_ia_borradores: () => [{ id: 'b1' }],
    'sitio-ia': ({ metodo, cuerpo }) => {
      // Listing and deleting reach the same handler, so the body is kept for DELETE alone.
      if (metodo === 'DELETE') originales = cuerpo
      return [{ name: `${id}-terraza.jpg` }]
    },
    'company-assets': () => [
      { name: 'sitio-ab12-2400.webp', created_at: '2027-01-01' },
      { name: 'sitio-ab12-640.webp', created_at: '2027-01-01' },
    ],
    'product-images': ({ metodo, cuerpo }) => {
      if (metodo === 'DELETE') borrados = cuerpo
      return [{ name: id, created_at: '2027-01-02' }]
    },
  })
  const fotos = await listarFotosSitio('e1')
  // The two widths of sitio-ab12 count as one photo, listed under its 2400 name.
  expect(fotos.map(({ nombre }) => nombre)).toEqual([id, 'sitio-ab12-2400.webp'])
  await borrarFotoSitio('e1', fotos[0]?.url ?? '')
  expect(borrados).toEqual({ prefixes: [`e1/sitio/${id}`] })
  // Its draft would make it public again.
  expect(originales).toEqual({ prefixes: [`e1/b1/${id}-terraza.jpg`] })
})

test('the widths of a photo weigh together, and go together, out of one’s own folder alone', async () => {
  let borrados: unknown
  fingirBackend({
    'company-assets': ({ cuerpo }) => {
      borrados = cuerpo
      return []
    },
  })
  // The address lies in another folder, yet the paths removed are under e1: the folder comes from
  // the argument, the name and the ending from the address.
  await borrarFotoSitio('e1', 'https://x.test/otra/branding/sitio-ab12-2400.jpg')
  expect(borrados).toEqual({
    prefixes: [640, 1280, 2400].map((ancho) => `e1/branding/sitio-ab12-${ancho}.jpg`),
  })
  for (const ajena of [
    '/e1/branding/logo-1.png',
    '/e1/branding/sitio-ab12-640.jpg',
    '/branding/sitio-a-2400.jpg?x',
  ]) {
    // A logo, a 640 width and an address with something after its ending are each refused.
    await expect(borrarFotoSitio('e1', ajena)).rejects.toThrow('Esa foto no se puede borrar desde aquí.')
  }
  const archivo = (name: string, size?: number) => ({ name, metadata: size ? { size } : null })
  fingirBackend({
    'product-images': () => [],
    'company-assets': () => [
      archivo('sitio-ab12-640.webp', 10),
      archivo('sitio-ab12-2400.webp', 30),
      archivo('sitio-cd-640.jpg'),
      archivo('sitio-portada.png', 99),
    ],
  })
  // 10 + 30 gives 40. A file without metadata weighs 0 but still has its entry, and sitio-portada
  // has no width in its name, so its 99 is left out.
  expect(await pesosFotosSitio('e1')).toEqual({ 'sitio-ab12': 40, 'sitio-cd': 0 })
})
