/*
 * Checks which promotions are promised at a given moment, with which dishes, on which channels and
 * in what order. One small menu with two branches serves all tests; each hands it offers and an
 * hour through aLas. The current company is shared state that a test may set, so it is cleared
 * after each.
 */
import { afterEach, expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { CartaDelSitio, Oferta } from '@/site/menu/cartaDelSitio.ts'
import { insigniasDe, regalosDeHoy } from '@/site/promociones/regalosDeHoy.ts'

afterEach(() => fijarEmpresaActual(null))

/** Offered at every hour of every day, unless told otherwise. */
const oferta = (name: string, otras: Partial<Oferta> = {}): Oferta => ({
  ...{ id: name, name, description: null, valid_days: [], valid_from_time: null, valid_until_time: null },
  ...{ valid_dine_in: true, valid_pickup: true, valid_delivery: true },
  regalo: { cuantos: 2, platillos: ['flan', 'nieve', 'churros'] },
  ...otras,
})
/**
 * Churros are out in both branches, so no promotion may list them; flan is out in one only and
 * stays.
 */
const PLATILLOS = [
  { id: 'churros', price: 60, no_disponible_en: ['roma', 'cancun'] },
  { id: 'flan', price: 50, no_disponible_en: ['roma'], proteins: [{ price: 40 }] },
  { id: 'nieve', price: 70, no_disponible_en: [] },
]
// One hour apart from each other.
const SUCURSALES = [
  { id: 'roma', timezone: null, ajustes: { web_enabled: true } },
  { id: 'cancun', timezone: 'America/Cancun', ajustes: { web_enabled: true } },
]

/** On a Friday, by the clock of Mexico City. */
const aLas = (hora: string, ...ofertas: Oferta[]) =>
  regalosDeHoy(
    {
      categorias: [],
      platillos: PLATILLOS,
      sucursales: SUCURSALES,
      ofertas,
      banners: [],
    } as unknown as CartaDelSitio,
    Date.parse(`2027-01-08T${hora}:00-06:00`),
  )

const TARDE = { valid_from_time: '17:00:00', valid_until_time: '20:00:00' }

// A promotion has to hold by both clocks at once. With the window from 17:00 to 20:00, 16:30 fails
// although Cancún already has 17:30, and 19:30 fails because Cancún has 20:30.
test.each<[string, Partial<Oferta>, boolean]>([
  ['12:00', {}, true],
  ['12:00', { valid_days: ['viernes'] }, true],
  ['12:00', { valid_days: ['sabado'] }, false],
  ['16:30', TARDE, false],
  ['18:00', TARDE, true],
  // In Cancún it is over.
  ['19:30', TARDE, false],
  ['12:00', { regalo: null }, false],
  ['12:00', { regalo: { cuantos: 2, platillos: ['churros'] } }, false],
  ['12:00', { valid_dine_in: false, valid_pickup: false, valid_delivery: false }, false],
])('at %s the menu promises %j: %s', (hora, otras, promete) => {
  expect(aLas(hora, oferta('Postres en pareja', otras))).toHaveLength(promete ? 1 : 0)
})

test('it names how many dishes it takes, those that are left and where it holds', () => {
  const [regalo] = aLas('12:00', oferta('Postres en pareja', { valid_dine_in: false }))
  expect(regalo).toMatchObject({ cuantos: 2, canales: ['pickup', 'delivery'], enLinea: true })
  // Dearest first, although the offer names flan before nieve. The price of the protein does not
  // count: 50 + 40 would put flan ahead of the 70 of nieve.
  expect(regalo?.products.map(({ id, proteins }) => [id, proteins])).toEqual([
    ['nieve', undefined],
    ['flan', [{ price: 40 }]],
  ])
})

test('what orders from the site do not get comes last, and is on no dish', () => {
  const enMesa = oferta('En mesa', { valid_pickup: false })
  const nieve = oferta('Nieves', { regalo: { cuantos: 2, platillos: ['nieve'] } })
  // No branch delivers and one lets people pick up, so delivery is missing from the channels of
  // every promotion below.
  const ofrece = { domicilio: [], recoger: ['roma'] }
  fijarEmpresaActual({ id: 'e1', ofrece } as unknown as Empresa)
  // "En mesa" is handed over first to show that it is moved to the end; the other two are both
  // open to orders from the site and keep the order in which they came.
  const regalos = aLas('12:00', enMesa, nieve, oferta('Postres'))
  expect(regalos.map(({ name, canales }) => [name, canales])).toEqual([
    ['Nieves', ['dine_in', 'pickup']],
    ['Postres', ['dine_in', 'pickup']],
    ['En mesa', ['dine_in']],
  ])
  // Nieve belongs to all three promotions and takes the name of the first. "En mesa" gives no
  // badge, since orders from the site do not get it.
  expect([...insigniasDe(regalos)]).toEqual([
    ['nieve', 'Nieves'],
    ['flan', 'Postres'],
  ])
})
