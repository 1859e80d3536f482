/*
 * Follows a menu import from raw text to stored rows. The first tests feed prices, CSV text and an
 * AI reading to the readers and compare the rows that come out, with their marks and errors.
 * Others match prepared dishes with those of an existing menu. The last part sends 450 dishes to a
 * test backend that fails once, and then checks its tables. The company and the format of amounts
 * are module-wide settings, so the order of steps within the price test matters.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { abrirBackendReal, type BackendReal, EMPRESA_REAL } from '@/core/pruebas/backendReal.ts'
import { agruparPorCategoria, renombrarCategoria } from '@/menu/importar/categoriasDeFilas.ts'
import { conLosDelMenu } from '@/menu/importar/conLosDelMenu.ts'
import { type EnvioDeMenu, prepararEnvio } from '@/menu/importar/EnvioDeMenu.ts'
import { enviarMenu } from '@/menu/importar/enviarMenu.ts'
import { filasDeMenuIA } from '@/menu/importar/FilaMenuIA.ts'
import { leerMenuCsv } from '@/menu/importar/leerMenuCsv.ts'
import { leerPrecio, precioATexto } from '@/menu/importar/leerPrecio.ts'
import { marcarDuplicados } from '@/menu/importar/marcarDuplicados.ts'
import { separarFilasMenu } from '@/menu/importar/separarFilasMenu.ts'
import { textoDeCsv } from '@/menu/importar/textoDeCsv.ts'
import { fijarFormatoDeImportes } from '@/ui/importe.ts'

// The company decides how prices are read, so one left over from a test would change what the next
// ones get.
afterEach(() => fijarEmpresaActual(null))

test('prices are read as people write them, and never guessed', () => {
  // Two blanks between bars give an empty text, which is how the empty price gets into the second
  // list.
  const leidos = (textos: string) => textos.split(' | ').map(leerPrecio)
  // The digits after a comma decide: `12,5` is twelve and a half, while `1,234` and `99,999` are
  // thousands.
  expect(leidos('$1,234.50 | 12,5 | 1,234 | $ 45 | 12.50 | 0 | 99,999')).toEqual([
    1234.5, 12.5, 1234, 45, 12.5, 0, 99999,
  ])
  // Without a company `1.234,50` is refused; under es-ES below the same text gives 1234.5.
  expect(leidos('1.234,50 | -3 |  | gratis | 2x50 | 1e3 | 7501055300074')).toEqual(Array(7).fill(null))
  // Twelve thousand pesos would be sold for twelve.
  fijarEmpresaActual({ locale: 'es-CO', currency: 'COP' } as Empresa)
  // Here the dot groups thousands, so `12.000` is 12000, and `32.5` gives null instead of a
  // rounded price.
  expect(leidos('12.000 | 1.234,50 | 32.5 | 32 | 0')).toEqual([12000, null, null, null, 0])
  // The text for a field follows the company too: 32.5 gets a decimal comma, and null or NaN an
  // empty field.
  expect([28, 32.5, null, Number.NaN].map(precioATexto)).toEqual(['28', '32,5', '', ''])
  fijarFormatoDeImportes('es-ES', 'EUR', 2)
  expect(leidos('1.234,50 € | 3 euros')).toEqual([1234.5, null])
  fijarFormatoDeImportes('es-PE', 'PEN', 2)
  expect(leidos('S/ 1,234.50 | S/. 12 | Q12.50')).toEqual([1234.5, 12, 12.5])
})

test('a list that was corrected and imported again changes its dishes, and doubles none', () => {
  const fila = (name: string, category: string, price: number) => ({ name, category, price, description: '' })
  // Dish 2 is the one that is sold out; that must survive the import.
  const del = (id: string, name: string, category: string) => ({
    ...{ id, name, category: { name: category } },
    ...{ description: 'Con piña', image_url: 'foto', available: id !== '2' },
  })
  const menu = [
    del('1', 'Taco al  Pastor', 'Tacos'),
    del('2', 'Grande', 'Cafés'),
    del('3', 'Grande', 'Cafés'),
    del('4', 'Flan', 'Postres'),
  ]
  // In turn: other case and spacing, a known name in a new category, two of the same name and
  // category, and a dish without a category of its own.
  const filas = [
    fila('taco al pastor', 'tacos', 25),
    fila('Grande', 'Refrescos', 30),
    fila('Grande', 'Cafés', 40),
    fila('Grande', 'Cafés', 45),
    fila('Flan', 'General', 50),
  ]
  // With no earlier attempt each row starts with a fresh id, so the matches come from name and
  // category, or from the name alone for `General`.
  const { platillos } = conLosDelMenu(prepararEnvio(filas), menu)
  // The second row finds no `Grande` under `Refrescos` and keeps its new id, known by its hyphen.
  // The next two take dishes 2 and 3, because a dish once taken is no longer free.
  expect(platillos.map(({ id, price, image_url, available }) => [id, price, image_url, available])).toEqual([
    ['1', 25, 'foto', true],
    [expect.stringMatching(/-/), 30, undefined, undefined],
    // Sold out, it stays so.
    ['2', 40, 'foto', false],
    ['3', 45, 'foto', true],
    ['4', 50, 'foto', true],
  ])
  // Flan came as `General`; as the menu has one dish of that name, it keeps that dish's category.
  expect(platillos.at(-1)?.category).toBe('Postres')
  expect(platillos[0]?.description).toBe('Con piña')
})

describe('a CSV file', () => {
  test('names its columns, or has them in the usual order', () => {
    const taco = { name: 'Taco', category: 'Tacos', price: 25, description: '' }
    expect(leerMenuCsv('\uFEFFNombre;Precio;Categoría\r\n\r\nTaco;25;Tacos')).toEqual({
      filas: [taco],
      errores: [],
    })
    expect(leerMenuCsv('Taco,Tacos,25').filas).toEqual([taco])
    // Without a price column the first line does not count as a header. It is read as a dish named
    // `nombre` with an empty price, hence the error.
    expect(leerMenuCsv('nombre,categoría\nTaco,Tacos,25').errores).toEqual(['Línea 1: precio no válido ()'])
  })

  test('gives each line as a dish or as an error, cut to what the menu holds', () => {
    const { filas, errores } = leerMenuCsv(
      [
        'Agua,,20',
        ',Tacos,25',
        '  ',
        'Taco,"De ""aquí"", sí",caro',
        `${'x'.repeat(119)}🌮,T,1,${'y'.repeat(600)}`,
      ].join('\n'),
    )
    expect(errores).toEqual(['Línea 2: falta el nombre', 'Línea 4: precio no válido (caro)'])
    expect(filas[0]).toMatchObject({ name: 'Agua', category: 'General' })
    expect([filas[1]?.name, filas[1]?.description.length]).toEqual(['x'.repeat(119), 500])
  })

  test('is read as spreadsheet programs write it, and a spreadsheet itself is none', () => {
    // The copy gets a buffer of its own; that of a small Buffer may be a shared pool with other
    // bytes in it.
    const texto = (bytes: Buffer) => textoDeCsv(new Uint8Array(bytes).buffer)
    expect(texto(Buffer.from('\uFEFFPiña;25 €'))).toBe('Piña;25 €')
    expect(texto(Buffer.from('Pi\xf1a;25 \x80', 'latin1'))).toBe('Piña;25 €')
    expect(texto(Buffer.from('PK\x03\x04\x00\x00\xf1', 'latin1'))).toBeNull()
  })
})

describe('a menu that the AI has read', () => {
  const menu = {
    categorias: [
      {
        nombre: 'Bebidas',
        platillos: [{ nombre: 'agua de jamaica', precio: 20, confianza: 'alta' }, { nombre: ' ' }],
      },
      {
        platillos: [
          { nombre: 'Taco', precio: 25 },
          { nombre: ' taco ', precio: 28, confianza: 'media' },
          { nombre: 'Flan' },
          { nombre: 'Tel. 55 1234', precio: 5678, confianza: 'baja' },
        ],
      },
    ],
  }
  // Both tests below share these rows, so they must copy them rather than change them. The dish
  // with a blank name is already gone, which leaves five.
  const filas = filasDeMenuIA(menu, ['Agua  de Jamaica'])

  test('leaves out what is on the menu or repeats, until the owner decides', () => {
    const marcas = (lista = filas) => lista.map(({ incluir, duplicado }) => [incluir, duplicado])
    expect(marcas()).toEqual([
      [false, 'existente'],
      [true, null],
      [false, 'repetido'],
      [true, null],
      [false, null],
    ])
    // With the first Taco excluded, the second no longer repeats an included row. Without the
    // third argument, `marcarDuplicados` leaves the owner's choices alone, even for a dish on the
    // menu.
    const elegidas = filas.map((fila, i) => ({ ...fila, incluir: i !== 1 }))
    expect(marcas(marcarDuplicados(elegidas, ['Agua de jamaica']))).toEqual([
      [true, 'existente'],
      [false, null],
      [true, null],
      [true, null],
      [true, null],
    ])
    // A missing confidence shows as `baja`, yet Taco and Flan start included: only a `baja` that
    // the AI gave itself excludes a row.
    expect(filas.map(({ confianza }) => confianza)).toEqual(['alta', 'baja', 'media', 'baja', 'baja'])
  })

  test('goes in with its categories once every dish has a price', () => {
    // Excluded rows appear in neither list, so Flan is the one dish still waiting for a price.
    const { productos, sinPrecio } = separarFilasMenu(filas)
    expect(productos).toEqual([{ name: 'Taco', category: 'General', price: 25, description: '', foto: null }])
    expect(sinPrecio.map(({ nombre }) => nombre)).toEqual(['Flan'])
    const juntas = renombrarCategoria(filas, 'Bebidas', ' General ')
    expect([...agruparPorCategoria(juntas).keys()]).toEqual(['General'])
    expect(renombrarCategoria(filas, 'Bebidas', ' ')).toBe(filas)
  })
})

describe('sending', () => {
  let servidor: BackendReal
  // Sizes of the product requests, counted across both attempts.
  const lotes: number[] = []
  beforeAll(async () => {
    servidor = await abrirBackendReal(({ ruta, cuerpo }) => {
      if (!ruta.endsWith('/products')) return true
      lotes.push((cuerpo as unknown[]).length)
      // The second product request fails for the sender; requests to other tables pass uncounted.
      return lotes.length !== 2
    })
    await servidor.base.ejecutar(
      `insert into categories (company_id, name) values ('${EMPRESA_REAL}', 'Bebidas')`,
    )
  })
  afterAll(() => servidor.cerrar())

  test('again after an answer got lost doubles nothing, sends only the rest, and brings corrections', async () => {
    // Three spellings make two categories: 300 dishes for Tacos and 150 for the existing Bebidas.
    const filas = Array.from({ length: 450 }, (_, i) => ({
      name: `Platillo ${i}`,
      category: ['Tacos', ' tacos', 'BEBIDAS'][i % 3] ?? '',
      price: i,
      description: '',
    }))
    let envio: EnvioDeMenu = prepararEnvio(filas)
    // Each call reads `envio` anew, so the second attempt starts from the progress that the
    // callback stored.
    const enviar = () =>
      enviarMenu(EMPRESA_REAL, envio, (siguiente) => {
        // As it lies in a draft.
        envio = JSON.parse(JSON.stringify(siguiente))
      })
    await expect(enviar()).rejects.toThrow()
    // Dish 5 was stored in the first batch, but its new price makes it pending again under the
    // same id.
    envio = prepararEnvio(
      filas.map((fila, i) => (i === 5 ? { ...fila, price: 999 } : fila)),
      envio,
    )
    await enviar()
    // The first attempt confirms 200 of 450. The second sends the other 250 and the corrected
    // dish: 251, as 200 and 51.
    expect(lotes).toEqual([200, 200, 200, 51])
    const menu = await servidor.base.consultar(`
      select c.name, display_order, count(*)::int as platillos, max(price)::int as maximo
      from categories c join products p on p.category_id = c.id group by c.id order by display_order`)
    // Tacos gets place 2: one existing category, none new before it, plus 1. The 999 shows that
    // the correction reached the stored dish.
    expect(menu).toEqual([
      { name: 'Bebidas', display_order: 0, platillos: 150, maximo: 999 },
      { name: 'Tacos', display_order: 2, platillos: 300, maximo: 448 },
    ])
  })
})
