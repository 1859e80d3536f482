/*
 * Follows each ticket all the way to paper: `armarComanda` writes the text, `codificarCp858`
 * encodes it and `leerPapel` reads the result back as printed parts. The tests thus check what a
 * cook would see, with its size, rather than the commands themselves. They vary one base order,
 * `ronda`, by spreading changes over it, and `retratar` takes the finished papers.
 */
import { expect, test } from 'vitest'
import type { Comanda } from '@/printing/Comanda.ts'
import { armarComanda } from '@/printing/comanda/armarComanda.ts'
import { codificarCp858 } from '@/printing/escpos/codificarCp858.ts'
import { comandaDePrueba } from '@/printing/imprimirPruebaComandera.ts'
import { type Letra, leerPapel, textoDe } from '@/printing/pruebas/leerPapel.ts'
import { retratar } from '@/printing/pruebas/retratar.ts'

/**
 * Chosen to wrap and to lose accents: "12x " leaves 28 of 32 columns for the first name, so
 * "chia," moves to a second line. The quantities add up to 12 + 1 = 13 pieces.
 */
const ronda: Comanda = {
  area: 'Barra',
  folio: 'C1-0147',
  tipo: 'mesa',
  mesa: '5',
  mesero: 'Íñigo Núñez',
  creadoEn: '2027-03-07T20:05:00Z',
  indicaciones: 'Alergia a cacahuate, sin sal en nada',
  items: [
    { cantidad: 12, nombre: 'Agua de jamaica con limón y chía, vaso grande', notas: null },
    { cantidad: 1, nombre: 'Café', notas: 'muy caliente, sin azúcar y con la leche aparte' },
  ],
}

/**
 * Both papers give 12 to a column: 384 / 32 and 576 / 48. The fixed time zone keeps the expected
 * hour the same on every computer: 20:05 UTC is 14:05 there.
 */
function imprimir(comanda: Comanda, anchoLinea: 32 | 48 = 32) {
  const texto = armarComanda(comanda, { anchoLinea, zonaHoraria: 'America/Mexico_City' })
  return leerPapel(codificarCp858(texto), anchoLinea === 32 ? 384 : 576)
}

/** Size of the letters of the line that holds this text. */
function tamanoDe(papel: ReturnType<typeof imprimir>, texto: string): string {
  const renglones = papel.impreso.flatMap((parte) => (parte.t === 'renglon' ? [parte.letras] : []))
  // The last letter stands for its whole line. A text that is on no line gives
  // "undefinedxundefined", so the comparison fails instead of throwing.
  const hallado = renglones.find((letras) => escrito(letras).includes(texto))?.at(-1)
  return `${hallado?.ancho}x${hallado?.alto}${hallado?.inverso ? ' inverso' : ''}`
}
const escrito = (letras: readonly Letra[]) => letras.map(({ letra }) => letra).join('')

test('the kitchen reads whose round it is, for which table, what to prepare and how many pieces', async () => {
  const papel = imprimir(ronda)
  expect(textoDe(papel)).toEqual([
    ' BARRA ',
    'C1-0147',
    'MESA 5',
    'Mesero: Inigo Nunez',
    '07/03 14:05',
    '-'.repeat(32),
    '! TODO EL PEDIDO: Alergia a',
    'cacahuate, sin sal en nada',
    '-'.repeat(32),
    '12x Agua de jamaica con limon y',
    '    chia, vaso grande',
    '1x Cafe',
    '   > muy caliente, sin azucar y',
    '     con la leche aparte',
    '-'.repeat(32),
    '13 piezas',
  ])
  // `textoDe` leaves out empty lines, so these are read from the parts themselves. The line that
  // only resets the size after a dish prints as one blank, and none may follow the notes.
  const conVacios = papel.impreso.map((parte) => (parte.t === 'renglon' ? escrito(parte.letras) : parte.t))
  const nota = conVacios.indexOf('   > muy caliente, sin azucar y')
  expect(conVacios.slice(nota - 2, nota + 3)).toEqual([
    '1x Cafe',
    '',
    '   > muy caliente, sin azucar y',
    '     con la leche aparte',
    '-'.repeat(32),
  ])
  expect(tamanoDe(papel, 'BARRA')).toBe('2x2 inverso')
  // Seven letters three times as wide take 21 of 32 columns, so the folio keeps its largest size.
  expect(tamanoDe(papel, 'C1-0147')).toBe('3x3')
  expect(tamanoDe(papel, 'Cafe')).toBe('1x2')
  // This word is on the second line of the instructions, which shows that the double height
  // outlasts a line break.
  expect(tamanoDe(papel, 'cacahuate')).toBe('1x2')
  // The ticket ends with a line break after the cut, which leaves one more part behind it.
  expect(papel.impreso.at(-2)).toEqual({ t: 'corte' })
  await retratar('comanda', papel)
  await retratar('comanda-80', imprimir(ronda, 48))
})

test('what is sold without network, printed again or sent elsewhere says so', async () => {
  const papel = imprimir({
    ...ronda,
    area: null,
    tipo: 'para_llevar',
    mesa: 'José Peña',
    offline: true,
    reimpresion: true,
    nota: 'Barra sin impresora: salió en la general',
  })
  const texto = textoDe(papel)
  // Without an area there is no band, so the notices come first. For a type other than 'mesa', the
  // text in `mesa` gets a line of its own under the type.
  expect(texto.slice(0, 5)).toEqual([
    '*** SIN INTERNET ***',
    '** REIMPRESION **',
    'C1-0147',
    'PARA LLEVAR',
    'Jose Pena',
  ])
  expect(texto.slice(-3)).toEqual([
    'SIN INTERNET - folio provisional',
    '* Barra sin impresora: salio en',
    'la general',
  ])
  await retratar('comanda-sin-internet', papel)
  const avisada = imprimir({ ...ronda, quizaAvisada: true })
  expect(textoDe(avisada).slice(1, 3)).toEqual(['Sin internet: ¿ya te la', 'avisaron?'])
  await retratar('comanda-quiza-avisada', avisada)
  await retratar('comanda-prueba', imprimir(comandaDePrueba()))
})

test('long texts break by themselves before the printer has to break them', () => {
  for (const ancho of [32, 48] as const) {
    // The lengths lie around the limits of each size. On 32 columns triple letters fit 10, the
    // band 14 and double letters 16; on 48 they fit 16, 22 and 24. 90 is longer than any line and
    // has to be cut inside the word.
    for (const largo of [1, 10, 11, 14, 15, 16, 17, 23, 24, 25, 90]) {
      const texto = 'M'.repeat(largo)
      const items = [{ cantidad: 2.5, nombre: texto, notas: texto }]
      const larga = {
        ...ronda,
        area: texto,
        folio: texto,
        mesa: texto,
        mesero: texto,
        indicaciones: texto,
        nota: texto,
        items,
      }
      expect(imprimir(larga, ancho).desbordados).toBe(0)
    }
  }
  // 10 letters × 3 = 30 fit in 32 columns; 11 × 3 = 33 do not, and the folio falls back to double
  // size.
  expect(tamanoDe(imprimir({ ...ronda, folio: '0123456789' }), '0123456789')).toBe('3x3')
  expect(tamanoDe(imprimir({ ...ronda, folio: '0123456789a' }), '0123456789a')).toBe('2x2')
})

test('no guest commands the printer by a name or a note', () => {
  // Control characters that ESC/POS reads as the start of a command, mixed with plain letters and
  // line breaks. Every text field of the ticket gets them.
  const malo = 'Ana\x1bp\x00\x19\x19\x1dV\x00\x10\x14\x7f\n\tLuz\u0085 ☕'
  const papel = imprimir({
    area: malo,
    folio: malo,
    tipo: 'domicilio',
    mesa: malo,
    mesero: malo,
    creadoEn: 'ayer',
    indicaciones: malo,
    items: [{ cantidad: Number.NaN, nombre: malo, notas: malo }],
    nota: malo,
  })
  // The one cut is the ticket's own; the one hidden in the texts must not come through.
  expect(papel.impreso.filter(({ t }) => t === 'corte')).toHaveLength(1)
  // Each run of control characters becomes one blank, and the letters between them stay as plain
  // text. What the code page lacks prints as "?". The quantity that is no number counts as 1.
  expect(textoDe(papel)).toContain('1x Ana p V Luz? ?')
})
