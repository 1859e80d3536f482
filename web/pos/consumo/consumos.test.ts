/*
 * Checks the rules of consumos.ts without a screen or a backend: what a record needs before it is
 * sent, how amounts change, how dishes are found and how records add up.
 */
import { expect, test } from 'vitest'
import {
  buscarPlatillos,
  type Consumo,
  cambiarCantidad,
  comidaPorPersona,
  elegidos,
  queFalta,
  sumarConsumos,
} from '@/pos/consumo/consumos.ts'

/**
 * The blank reason is deliberate input: it has to count as missing for a courtesy or for waste,
 * and to be no obstacle for the other kinds.
 */
const escrito = { persona: 'Ana', motivo: ' ', seleccion: { taco: 1 } }

test.each([
  [{ ...escrito, tipo: 'personal' }, null],
  [{ ...escrito, tipo: 'prueba' }, null],
  [{ ...escrito, tipo: 'cortesia' }, 'Escribe el motivo'],
  [{ ...escrito, tipo: 'merma' }, 'Escribe el motivo'],
  [{ ...escrito, tipo: 'merma', persona: ' ' }, 'Escribe el nombre de la persona'],
  [{ ...escrito, tipo: 'personal', seleccion: { taco: 0 } }, 'Elige al menos un platillo'],
] as const)(
  'what is given away or thrown away needs a reason, everything a person and a dish',
  (consumo, falta) => {
    expect(queFalta(consumo)).toBe(falta)
  },
)

test('a dish taken back to nothing is not registered', () => {
  // The taco goes to 1 and back to 0; the next line takes one more away, which must stay at 0 and
  // leave only the 2 flans.
  const seleccion = cambiarCantidad(cambiarCantidad({ flan: 2 }, 'taco', 1), 'taco', -1)
  expect(elegidos(cambiarCantidad(seleccion, 'taco', -1))).toEqual([{ product_id: 'flan', quantity: 2 }])
})

test('a dish is found by a part of its name, with or without accents', () => {
  const platillos = [{ id: '1', name: 'Jamón serrano', price: 1 }]
  // Covers the accent, the capital letter and the spaces around the text at once.
  expect(buscarPlatillos(platillos, ' jamon ')).toHaveLength(1)
  expect(buscarPlatillos(platillos, 'taco')).toHaveLength(0)
})

test('the week adds up by piece, and only staff meals count for a person', () => {
  // Fills in the fields that the sums read and casts, as the remaining ones do not matter here.
  const consumo = (datos: Partial<Consumo>) =>
    ({
      kind: 'personal',
      quantity: 1,
      unit_price: 50,
      unit_cost: null,
      person_name: 'Ana',
      ...datos,
    }) as Consumo
  const semana = [
    consumo({ quantity: 3, unit_cost: 20 }),
    consumo({ person_name: 'Beto', quantity: 4 }),
    consumo({ kind: 'cortesia', quantity: 9 }),
  ]
  // Pieces are 3 + 4 + 9 = 16, at 50 each 800. Only the first record has a cost, 3 × 20 = 60.
  // Ana's courtesy of 9 is left out of her meals below, so she has 150 and comes after Beto's 200.
  expect(sumarConsumos(semana)).toEqual({ piezas: 16, valor: 800, costo: 60 })
  expect(comidaPorPersona(semana)).toEqual([
    { persona: 'Beto', valor: 200 },
    { persona: 'Ana', valor: 150 },
  ])
})
