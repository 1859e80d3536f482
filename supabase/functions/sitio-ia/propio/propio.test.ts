/*
 * Checks the reading of menus, from single lines to columns and a whole PDF, along with the choice
 * of a look, the parting of files and the refusal of oversized pictures. Most cases hand lines
 * with an invented certainty straight to `menuDeRenglones`; the PDF and the pictures are built in
 * memory, so no sample files are needed.
 */
import { Buffer } from 'node:buffer'
import { deflateSync } from 'node:zlib'
import sharp from 'sharp'
import { expect, test, vi } from 'vitest'
import { enMiles } from '../enMiles.ts'
import { planDeEtapas } from '../planDeEtapas.ts'
import { coloresDeLogo } from './coloresDeLogo.ts'
import { porColumnas } from './columnas.ts'
import { esBomba } from './esBomba.ts'
import { estiloPara } from './estiloPara.ts'
import { leerMenuEnCasa } from './leerMenuEnCasa.ts'
import { menuDeRenglones } from './menuDeRenglones.ts'

test('a menu is read line by line: titles, dishes with their prices, and what explains them', () => {
  // The restaurant's name is first held as a title, and "TACOS" replaces it before any dish comes.
  // "|~ 7" has no three letters in a row and is dropped. In "Caguama 2 150" the 2 is too small to
  // be another price, while the 45 of "Cerveza 45 60" is near enough to 60 to cast doubt.
  const renglones = [
    'Taquería La Lumbre',
    'TACOS',
    'Al pastor ........ $28',
    'con piña, cebolla y cilantro',
    '* SUADERO $ 32.5 MXN',
    '|~ 7',
    'Bebidas',
    'Agua de jamaica 1/2 litro 35',
    'Botella de la casa — 1,250.00 pesos',
    'Refresco 600 ml $25',
    'Caguama 2 150',
    'Cerveza 45 60',
  ]
  // Index 4 is the suadero: 60 is below the 85 needed for `alta`, so it comes out as `media`
  // despite its clear price.
  const leido = menuDeRenglones(renglones.map((texto, i) => ({ texto, certeza: i === 4 ? 60 : 95 })))
  expect(
    leido.map(({ nombre, platillos }) => [
      nombre,
      ...platillos.map((p) => [p.nombre, p.precio, p.descripcion, p.confianza]),
    ]),
  ).toEqual([
    ['Tacos', ['Al pastor', 28, 'con piña, cebolla y cilantro', 'alta'], ['Suadero', 32.5, '', 'media']],
    [
      'Bebidas',
      ['Agua de jamaica 1/2 litro', 35, '', 'alta'],
      ['Botella de la casa', 1250, '', 'alta'],
      ['Refresco 600 ml', 25, '', 'alta'],
      ['Caguama 2', 150, '', 'alta'],
      ['Cerveza 45', 60, '', 'baja'],
    ],
  ])
  // A title waits for a dish: without a priced line no category is made.
  expect(menuDeRenglones([{ texto: 'Solo un letrero', certeza: 99 }])).toEqual([])
})

test('where no cents go round, a menu that leaves the thousands out is read with them', () => {
  // "9.000" is written with its thousands and the other three are not. No line is a title, so all
  // four fall into one general category, the first.
  const carta = menuDeRenglones(
    ['Ajiaco 32', 'Trucha 45,5', 'Malbec 220', 'Jugo 9.000'].map((texto) => ({ texto, certeza: 95 })),
  )
  const leido = (moneda: string) =>
    enMiles(carta, moneda)[0]?.platillos.map(({ precio, confianza }) => [precio, confianza])
  // What was multiplied drops to `media`, because it is no longer what the menu says; the juice
  // stays as it was read.
  expect(leido('COP')).toEqual([
    [32_000, 'media'],
    [45_500, 'media'],
    [220_000, 'media'],
    [9_000, 'alta'],
  ])
  // In a currency with cents the same 32 is left alone.
  expect(leido('MXN')?.[0]?.[0]).toBe(32)
})

// Each row is read alone, so its own price is the median and none looks out of place. Several
// names hold numbers: "Tequila 1800" keeps its own because the price has a sign, and "2.25 L"
// counts as a measure. "Completo italiano" costs 1990, which could pass for a year but for its
// sign. "Gran Reserva 450" must not be taken for a telephone number for reservations.
test.each([
  // Mexico
  ['Agua de jamaica ........ $ 28.00', 'Agua de jamaica', 28],
  ['Botella de la casa $1,250.00 M.N.', 'Botella de la casa', 1250],
  ['Refresco 2.25 L $45', 'Refresco 2.25 L', 45],
  ['Tequila 1800 $95 c/u', 'Tequila 1800', 95],
  ['Combo #1 85', 'Combo #1', 85],
  ['Extra de queso +15', 'Extra de queso', 15],
  ['Brisket 12 hrs 250', 'Brisket 12 hrs', 250],
  ['Gran Reserva 450', 'Gran Reserva', 450],
  // Colombia
  ['Ajiaco santafereño ... $ 25.000', 'Ajiaco santafereño', 25000],
  ['Parrillada para seis 1.250.000', 'Parrillada para seis', 1250000],
  ['Hamburguesa clásica 28K', 'Hamburguesa clásica', 28000],
  ['Bandeja paisa 32 mil', 'Bandeja paisa', 32000],
  // Chile
  ['Completo italiano $1.990.-', 'Completo italiano', 1990],
  ['Chorrillana para 2 personas 14.900', 'Chorrillana para 2 personas', 14900],
  // Spain and others
  ['Tortilla de patatas 8,50 €', 'Tortilla de patatas', 8.5],
  ["Caña 2'50€", 'Caña', 2.5],
  ['Lomo saltado S/ 32.00', 'Lomo saltado', 32],
  ['Pepián Q45', 'Pepián', 45],
])('a price is read as its country writes it: %s', (texto, nombre, precio) => {
  // Lists are compared by length too, so a second dish read from the same line would fail.
  expect(menuDeRenglones([{ texto, certeza: 95 }])[0]?.platillos).toMatchObject([
    { nombre, precio, confianza: 'alta' },
  ])
})

test('what else stands on a menu is no dish, nor said of one', () => {
  // These stand between two dishes on purpose: one that slipped through would show up as a
  // description of the suadero, as a dish of its own or as the title over the tripa.
  const letreros = `Tel. 55 1234 5678
Tel. 55 1234
WhatsApp (55) 1234 5678
Pedidos al 5512345678
Domicilios: 300 123 4567
Reservas 912 345 678
+56 9 8765 4321
Llámanos: 601 745 1234
Abierto de lunes a domingo de 13 a 22
Lunes a viernes 13:00 a 22:30
Sábados y domingos de 9 a 18
Horario: 8 am a 10 pm
Desde 1985
Tradición familiar desde 1962
Menú 2026
Carta de verano 2026
Av. Insurgentes Sur 1234
Calle Madero 12
C/ Mayor 15
Cra. 15 # 93-60
Carrera 7 No. 45-10
Avda. Providencia 2124
Col. Roma Norte, C.P. 06700
Encuéntranos en Orizaba 45
Local 12
Página 2
@taqueria.lumbre21
www.lalumbre.mx
Wifi: lumbre2024
Precios en pesos, IVA incluido
Propina no incluida
¡Gracias por su visita!
¿Eres alérgico? Avísanos`.split('\n')
  const leido = menuDeRenglones(
    ['Tacos', 'Pastor 28', 'Suadero 30', ...letreros, 'Tripa 35'].map((texto) => ({ texto, certeza: 95 })),
  )
  expect(
    leido.map(({ nombre, platillos }) => [nombre, ...platillos.map((p) => [p.nombre, p.descripcion])]),
  ).toEqual([['Tacos', ['Pastor', ''], ['Suadero', ''], ['Tripa', '']]])
})

// The median is 50 or 55. "Paquete 3" is doubted because 3 × 8 = 24 is below 50, and "Orizaba
// 1987" because 1987 is above 55 × 8 = 440. The lobster is just as far off, but its sign vouches
// for it. The menu of the day has a clear price in a line that reads like opening hours, hence
// `media`.
test.each([
  ['Cerveza 45 60', 'baja'],
  ['Pizza chica 120 Grande 180', 'baja'],
  ['Ración 12,00 € media 7,00 €', 'baja'],
  ['Orizaba 1987', 'baja'],
  ['Paquete 3', 'baja'],
  ['Envío a domicilio $35', 'baja'],
  ['Menú de lunes a viernes 13:00 a 16:00 $120', 'media'],
  ['Langosta $1,900', 'alta'],
])('beside dishes for about 50, "%s" is read with confidence: %s', (texto, confianza) => {
  const renglones = ['Tacos', 'Pastor 48', 'Suadero 50', 'Tripa 55', texto]
  const leido = menuDeRenglones(renglones.map((uno) => ({ texto: uno, certeza: 95 })))
  // The line in question was put last, after the three that set the usual price.
  expect(leido[0]?.platillos.at(-1)?.confianza).toBe(confianza)
})

// Lines are parted by "/"; what is expected shows descriptions in brackets and "|" between
// categories. In small letters "Del mar" is a title because two priced lines follow. Where titles
// are in capitals that rule is off, so "Pollo de rancho" explains the mole although two prices
// come after it. A comma keeps "FRIJOL, QUESO Y CREMA" from being a title.
test.each([
  [
    'titles in small letters',
    'Para empezar/Guacamole 90/Totopos y pico de gallo/Esquites 60/Chile del que pica/Del mar/Ceviche 150/Aguachile 170/Vinos y licores/Tinto 120',
    'Para empezar: Guacamole (Totopos y pico de gallo), Esquites (Chile del que pica)|Del mar: Ceviche, Aguachile|Vinos y licores: Tinto',
  ],
  [
    'titles in capitals',
    'FONDA LUPITA/GUISADOS/Mole 95/Pollo de rancho/Tinga 80/Pozole 90/DEL COMAL/SOPE 35/FRIJOL, QUESO Y CREMA/HUARACHE 60',
    'Guisados: Mole (Pollo de rancho), Tinga, Pozole|Del comal: Sope (FRIJOL, QUESO Y CREMA), Huarache',
  ],
])('short lines explain a dish or open a part of the menu: %s', (_caso, renglones, esperado) => {
  const leido = menuDeRenglones(renglones.split('/').map((texto) => ({ texto, certeza: 95 })))
  const dicho = leido.map(({ nombre, platillos }) => {
    const suyos = platillos.map((p) => (p.descripcion ? `${p.nombre} (${p.descripcion})` : p.nombre))
    return `${nombre}: ${suyos.join(', ')}`
  })
  expect(dicho.join('|')).toBe(esperado)
})

test('a page with several columns is read one after the other, and a table of names and prices across', () => {
  // Turns a drawing in text into pieces: each character is 10 wide, one space stays inside a piece
  // and two or more part it. With a height of 20, a gap of two spaces is just enough to be tried
  // as the edge of a column.
  const leer = (...lineas: readonly string[]) =>
    porColumnas(
      lineas.map((linea) =>
        [...linea.matchAll(/\S+(?: \S+)*/g)].map(({ 0: texto, index }) => ({
          texto,
          desde: index * 10,
          hasta: (index + texto.length) * 10,
          alto: 20,
          certeza: 90,
        })),
      ),
    ).map(({ texto }) => texto)
  // The first line lies across both edges and so stays whole, ahead of the first column. The
  // prices open no column of their own, because only a piece with letters can.
  expect(
    leer(
      '       Taquería La Lumbre, desde siempre',
      'TACOS              BEBIDAS           POSTRES',
      'Al pastor    $28   Horchata   $30    Flan   $40',
      'con piña           Refresco   $28    Churros  $55',
      'Suadero      $32   Cerveza    $45',
    ),
  ).toEqual([
    'Taquería La Lumbre, desde siempre',
    ...['TACOS', 'Al pastor $28', 'con piña', 'Suadero $32'],
    ...['BEBIDAS', 'Horchata $30', 'Refresco $28', 'Cerveza $45'],
    ...['POSTRES', 'Flan $40', 'Churros $55'],
  ])
  // The second pieces line up here as well, but nothing to their left ends in a price, so the
  // lines stay whole.
  expect(leer('Mole      con pollo    $120', 'Pozole    rojo         $95')).toEqual([
    'Mole con pollo $120',
    'Pozole rojo $95',
  ])
})

// Each letter is a file, "i" a picture and "p" a PDF. Pictures go in threes and a PDF alone; of
// forty pictures only 3 + 3 + 3 + 1 = 10 are read.
test.each([
  ['iipi', [2, 1, 1]],
  ['iiiiiii', [3, 3, 1]],
  ['i'.repeat(40), [3, 3, 3, 1]],
  ['piiii', [1, 3, 1]],
  ['', []],
])('the menu files %s are read in parts of %o', (archivos, partes) => {
  const lista = [...archivos].map((c, i) => ({
    ruta: `${i}`,
    tipo: 'menu' as const,
    mime: c === 'p' ? 'application/pdf' : 'image/jpeg',
    nombre: '',
  }))
  // The photo in front is no menu and must not count: with no menu files there are no parts.
  const { menu } = planDeEtapas([{ ruta: 'x', tipo: 'foto', mime: 'image/png', nombre: '' }, ...lista])
  expect(menu.partes.map((parte) => parte.archivos.length)).toEqual(partes)
})

// No tone is given, so the kitchen decides. "Café y pan" tries both the accent and the order of
// the rules, since its two words point to different looks.
test.each([
  ['Sushi y ramen', 'minimal'],
  ['Hamburguesas y alitas', 'urbano'],
  ['Café y pan', 'casual'],
  ['Tacos al pastor', 'tradicional'],
  ['', 'moderno'],
])('%s looks %s', (cocina, estilo) => {
  expect(estiloPara({ cocina }).estilo).toBe(estilo)
})

test('a PDF is read as its lines stand, with the prices at the right edge', async () => {
  // Place from the left, height from the bottom, and text. The prices are written after all the
  // names, so only their position can join them, and "$40" stands one unit off its dish to show
  // that lines need not match exactly.
  const renglones = [
    [60, 700, 'BEBIDAS'],
    [60, 660, 'Agua de jamaica'],
    [60, 620, 'Limonada'],
    [480, 660, '$35'],
    [480, 621, '$40'],
  ]
  const texto = renglones.map(([x, y, t]) => `BT /F 14 Tf ${x} ${y} Td (${t}) Tj ET`).join('\n')
  // The letters are all ASCII, so `texto.length` is also the length in bytes that the stream has
  // to tell.
  const pdf = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>endobj
4 0 obj<</Length ${texto.length}>>stream
${texto}
endstream endobj
5 0 obj<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>endobj
trailer<</Root 1 0 R>>`
  const archivo = { ruta: 'x', tipo: 'menu', mime: 'application/pdf', nombre: 'x' } as const
  const leer = (datos: string) => leerMenuEnCasa([{ ...archivo, datos: new TextEncoder().encode(datos) }])
  expect(await leer(pdf)).toMatchObject([
    {
      nombre: 'Bebidas',
      platillos: [
        { nombre: 'Agua de jamaica', precio: 35 },
        { nombre: 'Limonada', precio: 40 },
      ],
    },
  ])
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // A file that cannot be read gives an empty menu instead of an error, so the other files would
  // still be read.
  expect(await leer('no es un PDF')).toEqual([])
})

test('a picture that would fill all memory is not opened', async () => {
  // Copied into an array of its own, so that `png.buffer` begins with the picture. The writes at
  // 16 and 20 further down count from there.
  const png = new Uint8Array(
    await sharp({ create: { width: 30, height: 20, channels: 3, background: '#0f766e' } })
      .png()
      .toBuffer(),
  )
  expect(coloresDeLogo(png)?.primario).toBe('#0f766e')
  // Small by its own words, and zeros without end behind them.
  const pixeles = deflateSync(new Uint8Array(120_000_000), { level: 1 })
  // Four bytes for the length and four for the kind, as they stand before the data of each block.
  const marco = Buffer.alloc(8)
  marco.writeUInt32BE(pixeles.length)
  marco.write('IDAT', 4)
  // The first 33 bytes are the signature (8) and the header block (25), so the size still says 30
  // by 20. The last four take the place of the check sum, which `esBomba` steps over.
  const bomba = Buffer.concat([png.subarray(0, 33), marco, pixeles, Buffer.alloc(4)])
  // The limit lies below the 120,000,000 zeros and far above what the small picture holds.
  expect([esBomba(png, 110_000_000), esBomba(bomba, 110_000_000)]).toEqual([false, true])
  // Width and height now make 10,000,000,000 pixels, against the 25,000,000 that `esAbrible`
  // allows. This changes `png` itself, so it has to come after the checks on the intact picture.
  new DataView(png.buffer).setUint32(16, 100_000)
  new DataView(png.buffer).setUint32(20, 100_000)
  expect(coloresDeLogo(png)).toBeNull()
})
