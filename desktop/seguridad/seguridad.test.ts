import { createHash } from 'node:crypto'
import { pathToFileURL } from 'node:url'
import { expect, test } from 'vitest'
import { apuntaATavrix, esDominioTavrix } from './dominioTavrix.ts'
import { esPantallaLocalUrl } from './esPantallaLocalUrl.ts'
import { mismoOrigen } from './mismoOrigen.ts'
import { navegacionPermitida } from './navegacionPermitida.ts'
import { nombreImpresoraValido } from './nombreImpresoraValido.ts'
import { payloadQzValido } from './payloadQzValido.ts'
import { permisoPermitido } from './permisoPermitido.ts'
import { urlExternaPermitida } from './urlExternaPermitida.ts'

const ORIGEN = 'https://asador.tavrix.test'

test.each([
  ['https://asador.tavrix.test:443/pos/caja?x=1', ORIGEN, true],
  ['http://asador.tavrix.test/pos', ORIGEN, false],
  ['https://asador.tavrix.test:8443/pos', ORIGEN, false],
  ['https://asador.tavrix.test.malo.test/pos', ORIGEN, false],
  ['https://asador.tavrix.test@malo.test/pos', ORIGEN, false],
  ['file:///a', 'file:///a', false],
  ['data:text/html,x', 'data:text/html,x', false],
  ['no es una dirección', ORIGEN, false],
  [ORIGEN, null, false],
  [ORIGEN, '', false],
])('%s has the origin %s: %s', (url, origen, esperado) => {
  expect(mismoOrigen(url, origen)).toBe(esperado)
})

test('the system opens pages, mails and calls, and nothing that could be a program or a shared folder', () => {
  const deLargo = (largo: number) => 'https://a.test/'.padEnd(largo, 'x')
  const abre = [
    'https://a.test/menu?x=1#y',
    'https://[2001:db8::1]:8443/',
    'mailto:ana@a.test?subject=Hola',
    'tel:+525512345678',
    deLargo(8192),
  ]
  const noAbre = [
    deLargo(8193),
    'http://a.test/',
    'https://ana:clave@a.test/',
    'https://a_b.test/',
    'file:///C:/Windows/System32/calc.exe',
    'C:\\Windows\\System32\\calc.exe',
    'c:/Windows/System32/calc.exe',
    '\\\\servidor\\carpeta\\x.exe',
    '//servidor/carpeta',
    '/\\servidor/carpeta',
    'ms-settings:about',
    'javascript:alert(1)',
    '',
    null,
    ['https://a.test/'],
  ]
  expect(abre.filter((url) => !urlExternaPermitida(url))).toEqual([])
  expect(noAbre.filter(urlExternaPermitida)).toEqual([])
})

test('the own screens are recognised by their exact path', () => {
  const pantallas = ['/opt/caja/setup/index.html', '/opt/caja/../caja/sin-conexion/index.html']
  const esPantalla = (url: string) => esPantallaLocalUrl(url, pantallas, false)
  expect(esPantalla('file:///opt/caja/setup/index.html?domain=tavrix.test&actual=Asador#x')).toBe(true)
  expect(esPantalla('file:///opt/caja/setup/%69ndex.html')).toBe(true)
  expect(esPantalla('file:///opt/caja/sin-conexion/index.html')).toBe(true)
  expect(esPantalla('file:///opt/caja/SETUP/index.html')).toBe(false)
  expect(esPantalla('file:///opt/caja/setup/index.html/otra')).toBe(false)
  expect(esPantalla('file:///opt/caja/setup%2Findex.html')).toBe(false)
  expect(esPantalla('file://servidor/opt/caja/setup/index.html')).toBe(false)
  expect(esPantalla('https://asador.tavrix.test/opt/caja/setup/index.html')).toBe(false)

  const enWindows = (url: string) => esPantallaLocalUrl(url, ['C:\\Caja\\setup\\index.html'], true)
  expect(enWindows('file:///c:/caja/SETUP/index.html?actual=x')).toBe(true)
  expect(enWindows('file://c/Caja/setup/index.html')).toBe(false)
})

test('the window stays with its restaurant and the own screens', () => {
  const pantalla = '/opt/caja/setup/index.html'
  const puedeIr = (url: string, origen: string | null = ORIGEN) =>
    navegacionPermitida(url, { origen, pantallas: [pantalla] })
  expect(puedeIr(`${ORIGEN}/pos`)).toBe(true)
  expect(puedeIr('https://malo.test/pos')).toBe(false)
  expect(puedeIr(`${ORIGEN}/pos`, null)).toBe(false)
  expect(puedeIr(pathToFileURL(pantalla).href, null)).toBe(true)
})

test('only the restaurant is granted anything, and only what the point of sale uses', () => {
  expect(permisoPermitido('geolocation', `${ORIGEN}/pos/checador`, ORIGEN)).toBe(true)
  expect(permisoPermitido('media', `${ORIGEN}/pos`, ORIGEN)).toBe(false)
  expect(permisoPermitido('geolocation', 'https://malo.test', ORIGEN)).toBe(false)
  expect(permisoPermitido('geolocation', '', ORIGEN)).toBe(false)
  expect(permisoPermitido('geolocation', ORIGEN, null)).toBe(false)
})

test('a printer is named exactly as it is installed', () => {
  const larga = 'x'.repeat(260)
  const instaladas = ['Caja', '\\\\COCINA\\Epson', larga, `${larga}x`, 'Ca\tja', '']
  const validas = ['Caja', 'caja', 'Caja ', ...instaladas.slice(1), undefined, ['Caja']]
  expect(validas.filter((nombre) => nombreImpresoraValido(nombre, instaladas))).toEqual([
    'Caja',
    '\\\\COCINA\\Epson',
    larga,
  ])
})

test('a domain belongs to the platform by its labels, and an own domain by its address', () => {
  expect(esDominioTavrix('Tavrix.test', 'tavrix.TEST')).toBe(true)
  expect(esDominioTavrix('a.b.tavrix.test', 'tavrix.test')).toBe(true)
  expect(esDominioTavrix('otrotavrix.test', 'tavrix.test')).toBe(false)
  expect(esDominioTavrix('tavrix.test', '')).toBe(false)
  expect(apuntaATavrix(['203.0.113.9', '2001:db8::1'], ['2001:db8::1'])).toBe(true)
  expect(apuntaATavrix([], ['2001:db8::1'])).toBe(false)
})

const AHORA = 1_800_000_000_000
const NO_VALIDA = 'Petición de QZ Tray no válida.'
const VENCIDA = 'Petición de QZ Tray vencida (revisa la hora de esta PC).'
const RED_NO_PERMITIDA = 'La impresora de red no está permitida.'

const firmar = (peticion: unknown) =>
  payloadQzValido(typeof peticion === 'string' ? peticion : JSON.stringify(peticion), {
    ahora: AHORA,
    impresoraRedPermitida: (host, port) => host === '192.168.1.50' && port === 9100,
  })
const TEXTO = { type: 'raw', format: 'command', flavor: 'plain', data: 'hola' }
const imprimir = (printer: unknown, ...data: unknown[]) => ({
  call: 'print',
  params: { printer, data: [TEXTO, ...data] },
  timestamp: AHORA,
})

test('what the point of sale asks of QZ Tray is signed by the digest of its very text', () => {
  const aceptadas = [
    { call: 'printers.find', timestamp: AHORA - 120_000 },
    { timestamp: AHORA + 120_000, call: 'printers.getDefault', params: {} },
    imprimir({ name: 'Caja' }),
    imprimir({ name: 'Caja', host: null, port: null, file: null }),
    imprimir({ host: '192.168.1.50', port: 9100 }),
  ].flatMap((peticion) => [JSON.stringify(peticion), JSON.stringify(peticion, null, 1)])
  expect(aceptadas.map(firmar)).toEqual(
    aceptadas.map((texto) => createHash('sha256').update(texto).digest('hex')),
  )
})

test.each([
  ['', NO_VALIDA],
  ['a'.repeat(64), 'La Caja solo firma peticiones de impresión de QZ Tray.'],
  ['1'.repeat(64), NO_VALIDA],
  ['null', NO_VALIDA],
  ['[]', NO_VALIDA],
  [{ call: 'print', params: {}, timestamp: AHORA, signature: 'x' }, NO_VALIDA],
  [{ call: 'file.read', timestamp: AHORA }, 'La Caja no firma "file.read" para QZ Tray.'],
  [{ call: { toString: 1 }, timestamp: AHORA }, 'La Caja no firma "[object Object]" para QZ Tray.'],
  [{ call: 'print', params: {}, timestamp: AHORA - 120_001 }, VENCIDA],
  [{ call: 'printers.find', timestamp: String(AHORA) }, VENCIDA],
  [{ call: 'print', timestamp: AHORA }, NO_VALIDA],
  [imprimir('Caja'), NO_VALIDA],
  [imprimir({ name: '' }), NO_VALIDA],
  [imprimir({ name: 'Caja', file: 'C:\\Users\\ana\\inicio.bat' }), NO_VALIDA],
  [imprimir({ host: '192.168.1.50', port: 9100, file: 'x' }), NO_VALIDA],
  [{ call: 'print', params: { printer: { name: 'Caja' } }, timestamp: AHORA }, NO_VALIDA],
  ...[
    { ...TEXTO, flavor: 'file', data: 'C:\\Users\\ana\\claves.txt' },
    { ...TEXTO, type: 'pixel', format: 'html', data: '<iframe src="file:///C:/claves.txt">' },
    { ...TEXTO, format: 'image' },
    { ...TEXTO, data: ['hola'] },
    'C:\\Users\\ana\\claves.txt',
    null,
  ].map((dato): [unknown, string] => [imprimir({ name: 'Caja' }, dato), NO_VALIDA]),
  [imprimir({ host: '8.8.8.8', port: 9100 }), RED_NO_PERMITIDA],
  [imprimir({ name: 'Caja', host: '192.168.1.50' }), RED_NO_PERMITIDA],
  [imprimir({ name: 'Caja', port: 9100 }), RED_NO_PERMITIDA],
])('%j is not signed', (peticion, mensaje) => {
  expect(() => firmar(peticion)).toThrow(new Error(mensaje))
})

test('a request that is too long is not even read', () => {
  const largo = 2 * 1024 * 1024
  expect(() => firmar('a'.repeat(largo))).toThrow('solo firma')
  expect(() => firmar('a'.repeat(largo + 1))).toThrow(NO_VALIDA)
})
