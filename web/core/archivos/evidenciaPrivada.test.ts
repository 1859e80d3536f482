import { expect, test } from 'vitest'
import { esPdf, rutaEvidencia } from '@/core/archivos/evidenciaPrivada.ts'

const objeto = (resto: string) => `https://casa.test/storage/v1/object/${resto}`

test.each([
  [' /empresa/gastos/1.jpg ', 'empresa/gastos/1.jpg'],
  [objeto('public/recibos/a%20b.jpg?x=1'), 'a b.jpg'],
  [objeto('sign/recibos/a.jpg?token=abc'), 'a.jpg'],
  [objeto('authenticated/recibos/100%.jpg'), '100%.jpg'],
  [objeto('public/recibos-de-otros/a.jpg'), null],
  ['https://otro.test/a.jpg', null],
  ['//', null],
  [null, null],
])('%s lies at %s', (referencia, ruta) => {
  expect(rutaEvidencia('recibos', referencia)).toBe(ruta)
})

test('a PDF is told by its name, whatever follows it in the address', () => {
  expect(['a.PDF', 'a.pdf?token=1', 'a.pdf#page=2'].every(esPdf)).toBe(true)
  expect(['a.pdfx', 'a.jpg', null].some(esPdf)).toBe(false)
})
