// @vitest-environment happy-dom
import { cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import {
  faltaEnPromocion,
  faltaEnRanuras,
  faltaParaOfrecer,
  formaDePromocion,
  formaDeRanura,
  llevaYPaga,
  type Promocion,
  registroDePromocion,
  registroDeRanura,
  textoDias,
  textoHorario,
} from '@/menu/promociones/Promocion.ts'
import { PromocionesAdmin } from '@/menu/promociones/PromocionesAdmin.tsx'
import { escucharAvisos, mostrar } from '@/menu/pruebas/mostrar.tsx'

/**
 * A place open to any category and product, but only to dishes that take part. Its quantity of 2
 * is enough by itself for a "2x1".
 */
const rollo = {
  id: 7,
  company_id: 'c',
  promotion_id: 'martes',
  category_id: null,
  product_id: null,
  quantity: 2,
  item_label: 'Rollo',
  must_be_participant: true,
}
/**
 * Nothing keeps this one from being offered: it has channels, a filled place and a participant.
 * The tests below spread it and spoil one trait at a time.
 */
const martes: Promocion = {
  id: 'martes',
  company_id: 'c',
  name: 'Martes 2x1',
  description: null,
  price: 239,
  is_active: true,
  valid_dine_in: true,
  valid_delivery: true,
  valid_pickup: true,
  valid_days: ['martes'],
  promotion_type: 'fixed_price',
  valid_from_time: null,
  valid_until_time: null,
  created_at: '2027-01-01T00:00:00Z',
  ranuras: [rollo],
  participantes: [{ product_id: 'ramen' }],
}

// The screen reads no promotions while the company is null, so one is set before each test. Only
// its id is given, hence the cast.
beforeEach(() => fijarEmpresaActual({ id: 'c' } as Empresa))
// Unmounts before the company is cleared, so that no mounted screen is left to work without one.
afterEach(() => {
  cleanup()
  fijarEmpresaActual(null)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** Every write of the kind is refused. */
function abrirPromociones(rechazada: 'DELETE promotions' | 'POST guardar_promocion') {
  // Handed to the test as the same array, so it goes on filling after this function has returned.
  const escrituras: string[] = []
  // Makes the answer for one table or function. A GET gets the rows; any other method is noted,
  // for instance as "POST guardar_promocion", and then refused or answered with an id.
  const contestar = (tabla: string, filas: unknown) => (peticion: { metodo: string }) => {
    const que = `${peticion.metodo} ${tabla}`
    if (peticion.metodo === 'GET') return filas
    escrituras.push(que)
    // A row that the caller may not touch is not found, which is no error by itself.
    return que === rechazada
      ? Response.json({ message: 'no rows', code: 'PGRST116' }, { status: 406 })
      : { id: 'martes' }
  }
  fingirBackend({
    promotions: contestar('promotions', [martes]),
    promotion_items: contestar('promotion_items', [rollo]),
    guardar_promocion: contestar('guardar_promocion', null),
  })
  // Listening starts before the screen is drawn, so that no notice is missed.
  const avisos = escucharAvisos()
  mostrar(<PromocionesAdmin categorias={[]} />)
  return { escrituras, avisos }
}

// The exact list matters: one error and no "Promoción eliminada" beside it.
test('a promotion that was not deleted is not said to be', async () => {
  const { avisos } = abrirPromociones('DELETE promotions')
  fireEvent.click(await screen.findByRole('button', { name: 'Eliminar Martes 2x1' }))
  await waitFor(() => expect(avisos).toEqual(['Error: Ya no existe.']))
})

test('a promotion that cannot be stored is no success, and leaves the dialog open', async () => {
  const { escrituras, avisos } = abrirPromociones('POST guardar_promocion')
  fireEvent.click(await screen.findByRole('button', { name: 'Editar Martes 2x1' }))
  const dialogo = within(screen.getByRole('dialog'))
  // The quantity field appears only when the places have been read. Before that Guardar is
  // disabled, and the click would do nothing.
  await dialogo.findByLabelText('Cantidad')
  fireEvent.click(dialogo.getByRole('button', { name: 'Guardar' }))
  await waitFor(() => expect(avisos).toHaveLength(1))
  expect(avisos[0]).toMatch(/^Error/)
  // A single write shows that the dialog does not try again by itself.
  expect(escrituras).toEqual(['POST guardar_promocion'])
  expect(screen.getByRole('dialog')).toBeTruthy()
})

test('a promotion is stored as it was meant', () => {
  const forma = { ...formaDePromocion(null), name: 'Rollos', valid_from_time: '13:00' }
  expect(faltaEnPromocion({ ...forma, name: ' ' })).toBe('El nombre es requerido')
  expect(faltaEnPromocion(forma)).toMatch('El precio es requerido')
  expect(faltaEnPromocion({ ...forma, price: '-1' })).toMatch('El precio es requerido')
  // Zero may be saved as a fixed price, while an empty or negative one may not.
  expect(faltaEnPromocion({ ...forma, price: '0' })).toBeNull()
  const enNingunLado = { ...martes, valid_dine_in: false, valid_delivery: false, valid_pickup: false }
  // Without participants the promotion is out of reach, because its one place has
  // must_be_participant set.
  expect([martes, { ...martes, participantes: [] }, enNingunLado].map(faltaParaOfrecer)).toEqual([
    null,
    expect.stringMatching('participan'),
    expect.stringMatching('dónde vale'),
  ])
  const conGratis = { promotion_type: 'discount_cheapest' } as const
  // The sums are 0, 1, 2 and 2. One dish alone would be given away, and two pass whether they come
  // from one place or from two.
  expect(
    [[], [1], [2], [1, 1]].map((ranuras) =>
      faltaEnRanuras(
        conGratis,
        ranuras.map((quantity) => ({ quantity })),
      ),
    ),
  ).toEqual([expect.stringMatching('Agrega'), expect.stringMatching('2 o más'), null, null])
  // The stored 0 becomes an empty field, so a change to fixed_price asks for a price.
  const deTresPorDos = formaDePromocion({ ...martes, promotion_type: 'discount_cheapest', price: 0 })
  expect(faltaEnPromocion({ ...deTresPorDos, promotion_type: 'fixed_price' })).toMatch(
    'El precio es requerido',
  )
  // The typed 99 gives way to 0 because of the type, and fields left empty are stored as null.
  expect(registroDePromocion({ ...forma, price: '99', promotion_type: 'discount_cheapest' })).toMatchObject({
    price: 0,
    description: null,
    valid_from_time: '13:00',
    valid_until_time: null,
  })
  // Parsing an empty text gives NaN, which falls back to 1.
  expect(registroDeRanura({ ...formaDeRanura(rollo), cantidad: '' })).toMatchObject({ quantity: 1 })
  expect(textoHorario({ valid_from_time: '13:00:00', valid_until_time: null })).toBe('13:00 - ')
  // Seven entries count as the whole week by their number alone, so seven times lunes will do.
  expect([[], null, Array(7).fill('lunes')].map(textoDias)).toEqual(Array(3).fill('Todos los días'))
  expect(llevaYPaga([{ quantity: 1 }, { quantity: 1 }])).toBe('2x1')
  // The days keep the order given, not that of the week.
  expect(textoDias(['sabado', 'lunes'])).toBe('Sábado, Lunes')
})
