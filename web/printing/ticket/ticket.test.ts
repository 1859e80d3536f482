/*
 * Prints whole tickets through imprimirTicket and reads the sent bytes back as paper. A fake
 * bridge on window keeps the last bytes in a shared variable, which the imprimir helper reads
 * after each print. Logos are replaced by a drawn oval, as there is no browser canvas. Tests that
 * set the current company put it back to null at their end, because it outlives the test. The last
 * tests cover failures and the normalizing of stored designs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual, tasaImpuesto } from '@/core/empresa/empresaActual.ts'
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import type { AnchoPapel, DisenoTicket } from '@/printing/DisenoTicket.ts'
import { imagenRaster } from '@/printing/escpos/imagenRaster.ts'
import { imprimirTicket } from '@/printing/imprimirTicket.ts'
import { leerPapel, leerQr, type Papel, textoDe } from '@/printing/pruebas/leerPapel.ts'
import { retratar } from '@/printing/pruebas/retratar.ts'
import { matrizQr } from '@/printing/ticket/matrizQr.ts'
import { normalizarDisenoTicket } from '@/printing/ticket/normalizarDisenoTicket.ts'
import { puntosDe } from '@/printing/ticket/papel.ts'
import { rasterLogo } from '@/printing/ticket/rasterLogo.ts'
import { ticketDeEjemplo } from '@/printing/ticket/ticketDeEjemplo.ts'

// The spy option keeps the module's own code but wraps its exports, so that each test can give
// rasterLogo another behaviour.
vi.mock('@/printing/ticket/rasterLogo.ts', { spy: true })

/** What the printer got last. */
let enviado: Uint8Array
beforeEach(() => {
  vi.stubGlobal('window', {
    tavrixCaja: {
      esCaja: true,
      firmarQz: vi.fn(),
      impresoras: vi.fn(),
      // Resolving without a value stands for a print that worked.
      imprimir: async (_destino: string, datos: Uint8Array) => {
        enviado = datos
      },
    },
  })
  // A browser draws the real ones.
  vi.mocked(rasterLogo).mockImplementation(async (_url, ancho, puntos) => ovalo(ancho, puntos))
})
// This takes back the window only; the behaviour of rasterLogo is set anew before each test.
afterEach(() => vi.unstubAllGlobals())

/**
 * Accents, "¡", a trailing slash and a profile link are here on purpose: the printed lines show
 * how each is rewritten.
 */
const empresa: DatosTicket['empresa'] = {
  nombre: 'La Fonda de Doña Ñata',
  logoUrl: 'https://example.com/logo.png',
  pie: '¡Gracias por su visita!\nVuelva pronto',
  whatsapp: '55 1234 5678',
  sitio: 'lafonda.example/',
  instagram: 'https://www.instagram.com/lafonda/?hl=es',
  facebook: '@lafonda',
}
/**
 * No branch is passed, so the sample's own is used, with its phone and review address, and a tax
 * rate of 0.16.
 */
const cuenta = ticketDeEjemplo(empresa)

/**
 * Switches on nearly all that is off by default; the fields left out keep their defaults. The
 * lower-case rfc must come out in capitals.
 */
const todo = {
  encabezado: {
    nombre: true,
    tamanoLogo: 'grande',
    frase: 'Cocina de la abuela desde 1962',
    razonSocial: 'Alimentos y Bebidas Doña Ñata, S.A. de C.V.',
    rfc: 'aby620310xy1',
    direccionFiscal: 'Av. Juárez 120, Col. Centro, 06000 Ciudad de México',
    direccionSucursal: true,
    telefonoSucursal: true,
  },
  datos: { folioGrande: true, cliente: true, mesero: true, personas: true },
  platillos: { notas: true, precioUnitario: true },
  totales: { iva: 'desglosado', totalGrande: true, propinaSugerida: [10, 15, 20] },
  qr: { tipo: 'resena' },
  pie: { redes: true, leyenda: 'Este ticket no es un comprobante fiscal.' },
}

/**
 * Normalizes the design, prints, and gives the paper back. The fields in mas replace those of the
 * sample whole, so importes has to be complete.
 */
async function imprimir(diseno: object, mas: Partial<DatosTicket> = {}): Promise<Papel> {
  const normal: DisenoTicket = normalizarDisenoTicket(diseno)
  // No fallback means that no picture was missing, so a lost logo fails each test that prints
  // through here.
  expect(await imprimirTicket('EPSON', { ...cuenta, ...mas }, normal)).toEqual({
    success: true,
    fallback: false,
  })
  const papel = leerPapel(enviado, puntosDe(normal.anchoPapel))
  // Checked on each such print, so every one of these designs and texts must also fit its paper.
  expect(papel.desbordados).toBe(0)
  return papel
}

test('a restaurant that has designed nothing prints a short, complete bill', async () => {
  const papel = await imprimir({})
  // Lines of 58 mm paper have 32 letters. "$65.00" and a space leave 25 for the quesadilla's name,
  // so "calabaza" goes below, indented. The WhatsApp number is the branch's, not the company's.
  expect(textoDe(papel)).toEqual([
    'Sucursal Centro',
    'CUENTA',
    'Folio: C1-0147',
    'Mesa 5',
    '10/11/2026 20:35',
    '-'.repeat(32),
    '2x Tacos al pastor        $90.00',
    '1x Quesadilla de flor de  $65.00',
    '   calabaza',
    '3x Agua de jamaica       $105.00',
    '-'.repeat(32),
    'TOTAL                    $260.00',
    'Gracias por su visita!',
    'Vuelva pronto',
    'WhatsApp: 555 123 4567',
    'lafonda.example',
    'Powered by',
    'tavrix.mx',
  ])
  // The default design has no QR code, so neither of these is one.
  expect(papel.impreso.filter(({ t }) => t === 'imagen')).toHaveLength(2)
  expect(papel.impreso.at(-1)).toEqual({ t: 'corte' })
})

test.each<AnchoPapel>([58, 80])(
  'every design fits on paper of %i mm, and its QR code can be read',
  async (anchoPapel) => {
    // The default, one with nearly everything, and one with little: together they reach both ends
    // of what a design can hold.
    const disenos = {
      predeterminado: {},
      todo,
      sobrio: {
        encabezado: { logo: false, nombre: true, sucursal: false },
        datos: { titulo: '', tipo: false },
        totales: { iva: 'incluido' },
        pie: { whatsapp: false, sitio: false },
        qr: { tipo: 'sitio', texto: '' },
      },
    }
    for (const [nombre, diseno] of Object.entries(disenos)) {
      await retratar(`${nombre}-${anchoPapel}`, await imprimir({ ...diseno, anchoPapel }))
    }
    const papel = await imprimir({ ...todo, anchoPapel })
    // The first picture is the logo and the second the QR code. With slice, a missing code gives
    // an empty list and a failed comparison, not an exception.
    const codigos = papel.impreso.flatMap((parte) => (parte.t === 'imagen' ? [parte.filas] : [])).slice(1, 2)
    expect(codigos.map(leerQr)).toEqual([matrizQr(cuenta.sucursal?.resenaUrl ?? '')])
  },
)

// The extras cancel out: 1,300 + 40 - 20 - 50 + 30 = 1,300. Tax is worked out on the total without
// the tip: 1,270 / 1.16 = 1,094.83, which leaves 175.17. The subtotal follows from these amounts,
// not from the sample's dishes, which come to 260.
test('amounts add up: discount, delivery, tip and tax on what is left', async () => {
  const importes = {
    envio: 40,
    descuento: 20,
    motivoDescuento: 'Cliente frecuente',
    saldo: 50,
    propina: 30,
    total: 1300,
  }
  const totales = { iva: 'desglosado', totalGrande: true, propinaSugerida: [10] }
  const texto = textoDe(await imprimir({ totales }, { importes, provisional: true }))
  // The totals start right after the last rule across the paper.
  const desde = texto.lastIndexOf('-'.repeat(32)) + 1
  expect(texto.slice(desde, desde + 10)).toEqual([
    'SUBTOTAL               $1,300.00',
    'ENVIO                     $40.00',
    'DESCUENTO (Cliente       -$20.00',
    '   frecuente)',
    'SALDO                    -$50.00',
    'Base sin IVA           $1,094.83',
    'IVA 16%                  $175.17',
    'PROPINA                   $30.00',
    'TOTAL  $1,300.00',
    'Gracias por su visita!',
  ])
  expect(texto).toContain('TICKET PROVISIONAL')

  // A rate with a fraction keeps it in print: 1,270 - 1,270 / 1.085 = 99.49.
  const conMedio = await imprimir({ totales }, { importes, tasaIva: 0.085 })
  expect(textoDe(conMedio)).toContain('IVA 8.5%                  $99.49')

  // A wedding, or any dinner where money has more figures.
  const banquete = await imprimir({ totales }, { importes: { ...importes, total: 120_000 } })
  // A large line holds 16 letters. "TOTAL", a space and "$1,300.00" take 15, but with
  // "$120,000.00" they take 17, so this one is printed in normal size over 32.
  expect(textoDe(banquete)).toContain('TOTAL                $120,000.00')
})

test('a line says what was sold, and what one of it costs', async () => {
  // Half of 2.01 is 1.005, which floating point holds slightly below that, so it rounds to $1.00
  // and not $1.01. The "½" must come out as 1/2.
  const pedidos = [{ items: [{ cantidad: 2, nombre: '½ Pollo', subtotal: 2.01, notas: null }] }]
  const texto = textoDe(await imprimir({ platillos: { precioUnitario: true } }, { pedidos }))
  expect(texto).toEqual(expect.arrayContaining(['2x 1/2 Pollo               $2.01', '   2 x $1.00']))
})

test('nothing that guests or staff have typed commands the printer', async () => {
  // Holds control codes of ESC/POS between ordinary letters, among them GS V, which cuts the
  // paper, besides a line break and a DEL.
  const malo = 'Ana\x1bp\x00\x19\x1dV\x00\x10\n\x7fLuz'
  const papel = await imprimir(
    { ...todo, pie: { texto: malo, leyenda: malo, redes: true }, datos: { titulo: malo, cliente: true } },
    {
      empresa: { ...empresa, nombre: malo, sitio: malo, instagram: malo, tiktok: malo },
      cliente: malo,
      folio: malo,
      tipo: malo,
      fecha: malo,
      pedidos: [{ items: [{ cantidad: 1, nombre: malo, subtotal: 1, notas: malo }] }],
      importes: { ...cuenta.importes, descuento: 1, motivoDescuento: malo },
    },
  )
  // The one cut is the ticket's own at the end; a second would come from the typed text.
  expect(papel.impreso.filter(({ t }) => t === 'corte')).toHaveLength(1)
})

// A QR code with error correction M holds 2,331 bytes at most, so 3,000 letters fit in none. The
// helper still expects no fallback: a code left out is not reported as a missing picture.
test('an address that no QR code can hold leaves a ticket without the code', async () => {
  const sucursal = {
    nombre: null,
    direccion: null,
    telefono: null,
    resenaUrl: `https://example.com/${'x'.repeat(3_000)}`,
  }
  const papel = await imprimir({ qr: { tipo: 'resena' } }, { sucursal })
  expect(textoDe(papel)).toContain('Folio: C1-0147')
})

test('where numbers are shorter, the ticket has them too', async () => {
  // In this country numbers have fewer than ten digits; under the ten-digit rule this phone would
  // print as nothing.
  fijarEmpresaActual({ country: 'CL' } as Empresa)
  const sucursal = { nombre: null, direccion: null, telefono: '9 8123 4567', resenaUrl: null }
  expect(textoDe(await imprimir({}, { sucursal }))).toContain('WhatsApp: 9 8123 4567')
  fijarEmpresaActual(null)
})

// Each total is 12,000 with its tax included: 12,000 / 1.19 is 10,084 in pesos without cents, and
// 12,000 / 1.10 is 10,909.09 in euros. Spanish groups digits only from five on, hence "1090,91"
// without a point.
test.each([
  [
    'CL',
    'CLP',
    ['Base sin IVA             $10.084', 'IVA 19%                   $1.916', 'RUT: ABY620310XY1'],
  ],
  [
    'ES',
    'EUR',
    ['Base sin IVA       10.909,09 EUR', 'IVA 10%              1090,91 EUR', 'NIF: ABY620310XY1'],
  ],
  ['CR', 'CRC', ['Base sin IVA          CRC 10 619', 'Cedula juridica: ABY620310XY1']],
  ['CO', 'COP', ['Base sin Impoconsumo    $ 11.111', 'NIT: ABY620310XY1']],
])(
  'in %s the ticket names its money and taxes, in letters that a printer knows',
  async (country, currency, lineas) => {
    // Must come before tasaImpuesto() is called below, as the rate depends on the company set
    // here.
    fijarEmpresaActual({ country, currency, locale: `es-${country}` } as Empresa)
    const importes = { envio: 0, descuento: 0, motivoDescuento: null, saldo: 0, propina: 0, total: 12_000 }
    const { encabezado, totales } = todo
    const texto = textoDe(await imprimir({ encabezado, totales }, { importes, tasaIva: tasaImpuesto() }))
    expect(texto).toEqual(expect.arrayContaining(lineas))
    fijarEmpresaActual(null)
  },
)

test('a logo that cannot be had leaves a ticket without it, a printer that fails says so', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  // Only the next call fails; later ones draw the oval again.
  vi.mocked(rasterLogo).mockRejectedValueOnce(new Error('No se pudo descargar el logo'))
  // No design is passed, so the ticket is printed with the stored or default one. It still counts
  // as printed, with fallback telling that a picture is missing.
  expect(await imprimirTicket('EPSON', cuenta)).toEqual({ success: true, fallback: true })
  expect(textoDe(leerPapel(enviado, 384))).toContain('Folio: C1-0147')
  vi.stubGlobal('window', {
    tavrixCaja: {
      ...window.tavrixCaja,
      // The message is wrapped as Electron does with errors from its main process. The result must
      // drop that wrapping and add advice for the person at the till.
      imprimir: () =>
        Promise.reject(
          new Error("Error invoking remote method 'imprimir': Error: La comandera no contesta."),
        ),
    },
  })
  expect(await imprimirTicket('EPSON', cuenta)).toEqual({
    success: false,
    error:
      'La comandera no contesta. Revisa que la comandera esté encendida y en la misma red Wi-Fi que esta computadora.',
  })
})

test('a stored design gets its gaps filled and its nonsense replaced', () => {
  const predeterminado = normalizarDisenoTicket(null)
  // Neither a wrong type as a whole nor wrong types inside may leave a trace: '80' as text is not
  // the width 80.
  for (const nada of [[], 'x', 5, { encabezado: [], orden: 'pie', anchoPapel: '80' }]) {
    expect(normalizarDisenoTicket(nada)).toEqual(predeterminado)
  }
  const raro = normalizarDisenoTicket({
    orden: ['pie', 'pie', 'qr', 'otra'],
    encabezado: { tamanoLogo: 'Grande', rfc: 'abc620310xy1234567', logo: 'no' },
    datos: { titulo: '' },
    totales: { propinaSugerida: [15, '10', 10, 0, 51, 12.5, 20, 18] },
    qr: { tipo: 'personalizado', url: ' https://lafonda.example/menu ' },
  })
  expect(raro).toMatchObject({
    orden: ['pie', 'qr', 'encabezado', 'datos', 'platillos', 'totales'],
    encabezado: { tamanoLogo: 'mediano', rfc: 'ABC620310XY12', logo: true },
    datos: { titulo: '' },
    totales: { propinaSugerida: [10, 15, 18] },
    qr: { tipo: 'personalizado', url: 'https://lafonda.example/menu' },
  })
  // Normalizing twice changes nothing, so a design may be stored and read again any number of
  // times.
  expect(normalizarDisenoTicket(raro)).toEqual(raro)
  for (const url of ['http://lafonda.example', 'https://la fonda', 'https://']) {
    expect(normalizarDisenoTicket({ qr: { url } }).qr.url).toBe('')
  }
})

/**
 * A black oval in the middle of the paper, as wide as the logo would be and a third as high.
 */
function ovalo(ancho: number, puntos: number): Uint8Array {
  const alto = Math.round(ancho / 3)
  // Starts out transparent; setting the alpha byte alone gives a black dot.
  const pixeles = new Uint8Array(puntos * alto * 4)
  for (let y = 0; y < alto; y++) {
    for (let x = 0; x < puntos; x++) {
      // Distances are measured in widths and heights of the oval, so its edge lies at half of
      // each: 0.5 squared is the 0.25 below.
      const lejos = ((x - puntos / 2) / ancho) ** 2 + ((y - alto / 2) / alto) ** 2
      if (lejos < 0.25) pixeles[(y * puntos + x) * 4 + 3] = 255
    }
  }
  return imagenRaster(puntos, alto, pixeles)
}
