// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { medidasReducidas } from '@/core/imagenes/lienzo.ts'
import { quitarFondoLogo } from '@/core/imagenes/quitarFondoLogo.ts'
import { reducirImagen } from '@/core/imagenes/reducirImagen.ts'
import { PESO_MAXIMO_FOTO, variantesFoto } from '@/core/imagenes/variantesFoto.ts'

// The spies sit on prototypes that all canvases share, so one left in place would also answer in
// the next test.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** A browser that opens every picture in this size and writes it with this weight. */
function prepararNavegador(width: number, height: number, peso: (calidad: number) => number) {
  const tamanos: string[] = []
  const calidades: number[] = []
  vi.stubGlobal('createImageBitmap', async () => ({ width, height, close() {} }))
  // `soportaWebp` remembers its first answer as long as its module lives, so the first call has to
  // meet this one.
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/webp;base64,')
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({
    fillRect() {},
    drawImage() {},
  } as never)
  // A plain function, because `this` must be the canvas whose size is noted.
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(function (
    this: HTMLCanvasElement,
    entregar,
    _tipo,
    calidad = 0,
  ) {
    tamanos.push(`${this.width}×${this.height}`)
    // Taking 0.12 away repeatedly can leave tiny binary fractions, which two decimals drop.
    calidades.push(Number(calidad.toFixed(2)))
    entregar(new Blob([new Uint8Array(peso(calidad))]))
  })
  return { tamanos, calidades }
}

const foto = (nombre: string, kb: number, type = 'image/jpeg') =>
  new File([new Uint8Array(kb * 1024)], nombre, { type })

test('a picture is never enlarged, and no side of it vanishes', () => {
  expect(medidasReducidas(1568, 900)).toEqual({ ancho: 1568, alto: 900, reducir: false })
  // The scale is 1568 / 3136 = 0.5, and a height of 0.5 rounds up to 1.
  expect(medidasReducidas(3136, 1)).toEqual({ ancho: 1568, alto: 1, reducir: true })
  expect(medidasReducidas(0, 900)).toEqual({ ancho: 0, alto: 0, reducir: false })
})

test('only what becomes smaller by it is written anew', async () => {
  prepararNavegador(1200, 800, () => 650 * 1024)
  const [ligera, pesada, menu] = [
    foto('a.jpg', 500),
    foto('Foto.Final.JPEG', 700),
    foto('a.pdf', 9, 'application/pdf'),
  ]
  // 500 KB is under the 600 KB mark and 1200 fits within 1568, so nothing is encoded.
  expect(await reducirImagen(ligera)).toBe(ligera)
  expect(await reducirImagen(menu)).toBe(menu)
  // Encoding brings 700 KB down to 650. Only the last ending of the name is replaced, so the inner
  // dot stays.
  expect(await reducirImagen(pesada)).toMatchObject({ name: 'Foto.Final.jpg', size: 650 * 1024 })
  // 640 KB is over the mark, but the encoded 650 KB would be heavier, so the original comes back.
  const igual = foto('b.jpg', 640)
  expect(await reducirImagen(igual)).toBe(igual)
})

test("a phone's photo that the browser cannot open is told, any other is left as it is", async () => {
  vi.stubGlobal('createImageBitmap', () => Promise.reject(new Error('no')))
  const rota = foto('rota.png', 1, 'image/png')
  expect(await reducirImagen(rota)).toBe(rota)
  // With an empty type, the ending of the name alone marks it as HEIC.
  await expect(reducirImagen(foto('IMG_1.HEIC', 1, ''))).rejects.toThrow('Este navegador no puede convertir')
  await expect(variantesFoto(rota)).rejects.toThrow('No pudimos abrir esa foto.')
})

test('a photo for the site comes in three widths, with as much quality as its weight allows', async () => {
  const { tamanos, calidades } = prepararNavegador(
    1000,
    500,
    (calidad) => (calidad > 0.6 ? 3 : 1) * 1024 ** 2,
  )
  const variantes = await variantesFoto(foto('a.jpg', 9))
  expect(variantes.map(({ ancho, ext }) => `${ancho}.${ext}`)).toEqual(['640.webp', '1280.webp', '2400.webp'])
  // The height follows the width: 500 × 640 / 1000 = 320. The two larger widths both stop at the
  // photo's own 1000.
  expect(new Set(tamanos)).toEqual(new Set(['640×320', '1000×500']))
  // Each width takes three tries, since 3 MB is over the limit until the quality falls below 0.6.
  // The widest starts at 0.78.
  expect(calidades).toEqual([0.82, 0.7, 0.58, 0.82, 0.7, 0.58, 0.78, 0.66, 0.54])
  // One byte too many at any quality: the tries end at 0.34, the first below the minimum of 0.4,
  // and then it throws.
  prepararNavegador(1000, 500, () => PESO_MAXIMO_FOTO + 1)
  await expect(variantesFoto(foto('a.jpg', 9))).rejects.toThrow('demasiado pesada')
})

/** A logo in text: each letter one grey pixel. */
function dibujo(renglones: readonly string[], grises: Record<string, number>) {
  const px = new Uint8ClampedArray(
    [...renglones.join('')].flatMap((letra) => [...Array(3).fill(grises[letra] ?? 0), 255]),
  )
  const ancho = renglones[0]?.length ?? 0
  const resultado = quitarFondoLogo(px, ancho, renglones.length)
  // Read after the call, because `quitarFondoLogo` changes `px` itself.
  const alfas = renglones.map((_, y) => [...Array(ancho).keys()].map((x) => px[(y * ancho + x) * 4 + 3]))
  return { ...resultado, alfas }
}

test("a logo's background goes, what the logo encloses stays, and the margin is cut", () => {
  const { cambio, recorte, alfas } = dibujo(
    ['.......', '..###..', '..#.#..', '..###..', '.......', '.......'],
    { '.': 255 },
  )
  // The margin is 2% of 7, which rounds to 0, so the cut runs right along the outline.
  expect({ cambio, recorte }).toEqual({ cambio: true, recorte: { x: 2, y: 1, ancho: 3, alto: 3 } })
  expect(alfas[2]).toEqual([0, 0, 255, 255, 255, 0, 0])
})

test('white letters keep the dark ground on which they are read', () => {
  const blanco = dibujo(['.....', '.###.', '.....'], { '.': 20, '#': 255 })
  // All 3 pixels left would be bright, more than 80% of them, so the saved copy is put back.
  expect(blanco).toMatchObject({ cambio: false, recorte: { ancho: 5, alto: 3 } })
  expect(blanco.alfas.flat()).toEqual(Array(15).fill(255))
  expect(dibujo(['.....', '.###.', '.....'], { '.': 20, '#': 140 }).cambio).toBe(true)
})

test('the edge of a logo stays soft, and one on a photo or a drawn ground is left alone', () => {
  // Three equal channels: a grey that is 16 darker lies 27.7 away.
  const suave = dibujo(['....', '.s#.', '....'], { '.': 255, s: 239 })
  // (27.7 − 14) / (40 − 14) of 255 gives 134.
  expect(suave.alfas[1]).toEqual([0, 134, 255, 0])
  // One white corner and three black ones average 64, and the white one lies far more than 30 from
  // that.
  expect(dibujo(['.##', '###', '###'], { '.': 255 }).cambio).toBe(false)
  // Everything turns transparent here, and with nothing visible the cut is the whole picture.
  expect(dibujo(['...', '...', '...'], { '.': 255 }).recorte).toEqual({ x: 0, y: 0, ancho: 3, alto: 3 })
})
