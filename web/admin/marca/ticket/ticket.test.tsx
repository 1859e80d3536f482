// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { alternarPropina, moverSeccion } from '@/admin/marca/ticket/cambiosDeDiseno.ts'
import { VistaPreviaTicket } from '@/admin/marca/ticket/VistaPreviaTicket.tsx'
import { leerPapel, textoDe } from '@/printing/pruebas/leerPapel.ts'
import { armarBloquesTicket } from '@/printing/ticket/armarBloquesTicket.ts'
import { generarBytesTicket } from '@/printing/ticket/generarBytesTicket.ts'
import { normalizarDisenoTicket } from '@/printing/ticket/normalizarDisenoTicket.ts'
import { puntosDe } from '@/printing/ticket/papel.ts'
import { ticketDeEjemplo } from '@/printing/ticket/ticketDeEjemplo.ts'

// The second test runs once per width: a preview left standing would give `getByRole` two regions,
// and it throws on more than one.
afterEach(cleanup)

test('sections change places with their neighbours, and tips stay in order', () => {
  const orden = normalizarDisenoTicket(null).orden
  expect(moverSeccion(orden, 'encabezado', 1).slice(0, 3)).toEqual(['datos', 'encabezado', 'platillos'])
  // The first section has no neighbour at -1 and the last none past the end, so both orders come
  // back as they were.
  expect(moverSeccion(orden, 'encabezado', -1)).toEqual(orden)
  expect(moverSeccion(orden, 'pie', 1)).toEqual(orden)
  // 10 is added behind 15 and then sorted by value; in the next line it is there already, so the
  // same call takes it away.
  expect(alternarPropina([15], 10)).toEqual([10, 15])
  expect(alternarPropina([10, 15], 10)).toEqual([15])
})

test.each([58, 80] as const)('the screen shows what comes out on %i mm', async (anchoPapel) => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const diseno = normalizarDisenoTicket({
    anchoPapel,
    encabezado: { nombre: true, rfc: 'ABC123' },
    platillos: { notas: true, precioUnitario: true },
    totales: { iva: 'desglosado', totalGrande: true, propinaSugerida: [10] },
    qr: { tipo: 'resena' },
  })
  const datos = ticketDeEjemplo({ nombre: 'La Fonda', logoUrl: null, whatsapp: null, sitio: null })
  render(<VistaPreviaTicket bloques={armarBloquesTicket(datos, diseno)} ancho={anchoPapel} />)

  // The printer's bytes are read back into paper, so both outputs of the same data and design can
  // be compared as text.
  const papel = leerPapel((await generarBytesTicket(datos, diseno)).bytes, puntosDe(anchoPapel))
  // Whitespace goes because the screen sets columns apart by layout, not with spaces. Hyphens
  // stay, so a rule of another length fails.
  const palabras = (textos: readonly (string | null)[]) => textos.join('').replace(/\s/g, '')
  const vista = screen.getByRole('region', { name: 'Vista previa del ticket' })
  // Only the screen writes the cut as a word, so it is added to the paper's text.
  expect(palabras([vista.textContent])).toBe(`${palabras(textoDe(papel))}corte`)
  expect(screen.getByRole('img', { name: 'Código QR: https://example.com/resena' })).toBeTruthy()
})
