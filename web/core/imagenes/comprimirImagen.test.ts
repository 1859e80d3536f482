// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { comprimirImagen } from '@/core/imagenes/comprimirImagen.ts'

/** The browser's drawing facilities for an image of this size, whose encoding always weighs `pesoKB`. */
function prepararLienzo(width: number, height: number, pesoKB: number) {
  const trazos: unknown[][] = []
  const calidades: number[] = []
  const pincel = {
    fillStyle: '',
    // Notes the colour at the moment of filling, so a `fillStyle` set too late would show up in
    // the test.
    fillRect: (...datos: unknown[]) => trazos.push(['fondo', pincel.fillStyle, ...datos]),
    drawImage: (_imagen: unknown, ...datos: unknown[]) => trazos.push(['imagen', ...datos]),
  }
  const close = vi.fn()
  vi.stubGlobal('createImageBitmap', async () => ({ width, height, close }))
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pincel as never)
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((entregar, _tipo, calidad) => {
    // Rounded to two places, since steps of a tenth can leave a tail of binary fractions that
    // `toEqual` would not forgive.
    calidades.push(Number(Number(calidad).toFixed(2)))
    // A canvas hands over null when it cannot encode; a weight of zero stands for that here.
    entregar(pesoKB > 0 ? new Blob([new Uint8Array(pesoKB * 1024)]) : null)
  })
  return { trazos, calidades, close }
}

// The canvas methods are replaced on the prototype, which all tests share, so they must be put
// back.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('a large photo shrinks onto a white ground', async () => {
  const { trazos, calidades } = prepararLienzo(4000, 3000, 300)
  const { info } = await comprimirImagen(new Blob([new Uint8Array(2 * 1024 ** 2)]))
  expect(info).toBe('2.0 MB → 300 KB (1600×1200)')
  // The order counts: a ground painted after the image would cover it. Both fill 1600×1200, which
  // is 4000×3000 times 0.4.
  expect(trazos).toEqual([
    ['fondo', '#ffffff', 0, 0, 1600, 1200],
    ['imagen', 0, 0, 1600, 1200],
  ])
  // 300 KB is accepted at the first quality, so there is no second attempt.
  expect(calidades).toEqual([0.82])
})

test('a small one keeps its size; one that stays heavy is taken at the lowest quality', async () => {
  const { calidades } = prepararLienzo(800, 600, 900)
  expect((await comprimirImagen(new Blob())).info).toContain('900 KB (800×600)')
  // The stubbed weight stays at 900 KB whatever the quality, so every step is tried, and the last
  // result is returned instead of an error.
  expect(calidades).toEqual([0.82, 0.72, 0.62, 0.52, 0.42])
})

test('an image that cannot be encoded is an error, and its memory is released', async () => {
  const { close } = prepararLienzo(800, 600, 0)
  await expect(comprimirImagen(new Blob())).rejects.toThrow('Error al comprimir')
  // The bitmap has to be closed on the failing path too, not just after a success.
  expect(close).toHaveBeenCalled()
})

test('what the browser cannot read is told in Spanish', async () => {
  // Fails at decoding, before anything is drawn, with the kind of English message that a browser
  // gives.
  vi.stubGlobal('createImageBitmap', () =>
    Promise.reject(new DOMException('The source image could not be decoded.')),
  )
  await expect(comprimirImagen(new Blob())).rejects.toThrow('No se pudo procesar la imagen')
})
