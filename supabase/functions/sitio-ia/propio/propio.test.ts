import { Buffer } from 'node:buffer'
import { deflateSync } from 'node:zlib'
import sharp from 'sharp'
import { expect, test, vi } from 'vitest'
import { planDeEtapas } from '../planDeEtapas.ts'
import { coloresDeLogo } from './coloresDeLogo.ts'
import { porColumnas } from './columnas.ts'
import { esBomba } from './esBomba.ts'
import { estiloPara } from './estiloPara.ts'
import { leerMenuEnCasa } from './leerMenuEnCasa.ts'
import { menuDeRenglones } from './menuDeRenglones.ts'

test('a menu is read line by line: titles, dishes with their prices, and what explains them', () => {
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
  expect(menuDeRenglones([{ texto: 'Solo un letrero', certeza: 99 }])).toEqual([])
})

test.each([
  ['Ajiaco santafereño ... $ 25.000', 'Ajiaco santafereño', 25000],
  ['Parrillada para seis 1.250.000', 'Parrillada para seis', 1250000],
  ['Tortilla de patatas 8,50 €', 'Tortilla de patatas', 8.5],
  ['Lomo saltado S/ 32.00', 'Lomo saltado', 32],
  ['Pepián Q45', 'Pepián', 45],
])('a price is read as other countries write it: %s', (texto, nombre, precio) => {
  expect(menuDeRenglones([{ texto, certeza: 95 }])[0]?.platillos).toMatchObject([{ nombre, precio }])
})

test('a page with several columns is read one after the other, and a table of names and prices across', () => {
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
  expect(leer('Mole      con pollo    $120', 'Pozole    rojo         $95')).toEqual([
    'Mole con pollo $120',
    'Pozole rojo $95',
  ])
})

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
  const { menu } = planDeEtapas([{ ruta: 'x', tipo: 'foto', mime: 'image/png', nombre: '' }, ...lista])
  expect(menu.partes.map((parte) => parte.archivos.length)).toEqual(partes)
})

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
  const renglones = [
    [60, 700, 'BEBIDAS'],
    [60, 660, 'Agua de jamaica'],
    [60, 620, 'Limonada'],
    [480, 660, '$35'],
    [480, 621, '$40'],
  ]
  const texto = renglones.map(([x, y, t]) => `BT /F 14 Tf ${x} ${y} Td (${t}) Tj ET`).join('\n')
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
  expect(await leer('no es un PDF')).toEqual([])
})

test('a picture that would fill all memory is not opened', async () => {
  const png = new Uint8Array(
    await sharp({ create: { width: 30, height: 20, channels: 3, background: '#0f766e' } })
      .png()
      .toBuffer(),
  )
  expect(coloresDeLogo(png)?.primario).toBe('#0f766e')
  // Small by its own words, and zeros without end behind them.
  const pixeles = deflateSync(new Uint8Array(120_000_000), { level: 1 })
  const marco = Buffer.alloc(8)
  marco.writeUInt32BE(pixeles.length)
  marco.write('IDAT', 4)
  const bomba = Buffer.concat([png.subarray(0, 33), marco, pixeles, Buffer.alloc(4)])
  expect([esBomba(png, 110_000_000), esBomba(bomba, 110_000_000)]).toEqual([false, true])
  new DataView(png.buffer).setUint32(16, 100_000)
  new DataView(png.buffer).setUint32(20, 100_000)
  expect(coloresDeLogo(png)).toBeNull()
})
