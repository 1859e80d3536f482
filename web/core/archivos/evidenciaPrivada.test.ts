/*
 * Checks how references to stored receipts become paths within their bucket, how a PDF is
 * recognised, and how a list is signed in one request. The storage client's `from` is replaced for
 * the last, so no request goes out.
 */
import { expect, test, vi } from 'vitest'
import { esPdf, rutaEvidencia, urlsFirmadasEvidencia } from '@/core/archivos/evidenciaPrivada.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'

const objeto = (resto: string) => `https://casa.test/storage/v1/object/${resto}`

// `recibos-de-otros` begins like the bucket's name, so the slash after it must match too. `100%`
// cannot be decoded and stays as it is, while `%2e%2e` is refused like `..`.
test.each([
  [' /empresa/gastos/1.jpg ', 'empresa/gastos/1.jpg'],
  [objeto('public/recibos/a%20b.jpg?x=1'), 'a b.jpg'],
  [objeto('sign/recibos/a.jpg?token=abc'), 'a.jpg'],
  [objeto('authenticated/recibos/100%.jpg'), '100%.jpg'],
  [objeto('public/recibos-de-otros/a.jpg'), null],
  ['https://otro.test/a.jpg', null],
  ['//', null],
  ['empresa/gastos/../../otra/1.jpg', null],
  [objeto('public/recibos/a/%2e%2e/%2E%2E/otra/1.jpg'), null],
  ['empresa/%2e%2e/otra/1.jpg', null],
  [null, null],
])('%s lies at %s', (referencia, ruta) => {
  expect(rutaEvidencia('recibos', referencia)).toBe(ruta)
})

test('a PDF is told by its name, whatever follows it in the address', () => {
  expect(['a.PDF', 'a.pdf?token=1', 'a.pdf#page=2'].every(esPdf)).toBe(true)
  expect(['a.pdfx', 'a.jpg', null].some(esPdf)).toBe(false)
})

test('a list of references costs one request, and each gets its own address', async () => {
  // Answers like the storage client, with no address for a lost file.
  const firmar = vi.fn(async (rutas: string[]) => ({
    data: rutas.map((path) => ({ path, signedUrl: path === 'perdida.jpg' ? null : `firmada:${path}` })),
  }))
  vi.spyOn(clienteBackend.storage, 'from').mockReturnValue({ createSignedUrls: firmar } as never)
  const vieja = objeto('sign/recibos/a.jpg?token=abc')
  const urls = await urlsFirmadasEvidencia('recibos', [
    '/a.jpg',
    vieja,
    null,
    'perdida.jpg',
    'https://otro.test/b.jpg',
  ])
  expect(Object.fromEntries(urls)).toEqual({
    '/a.jpg': 'firmada:a.jpg',
    [vieja]: 'firmada:a.jpg',
    'https://otro.test/b.jpg': 'https://otro.test/b.jpg',
  })
  // Two references lead to `a.jpg`, yet it is asked for once.
  expect(firmar).toHaveBeenCalledExactlyOnceWith(['a.jpg', 'perdida.jpg'], 3600)
  // Without any path to sign, no request is made.
  expect((await urlsFirmadasEvidencia('recibos', [null, ''])).size).toBe(0)
  expect(firmar).toHaveBeenCalledTimes(1)
})
