/*
 * Checks the warehouse's functions together with those of purchases and transfers that work with
 * the same ingredients and units. Quantities are typed in a unit such as kg and must come out in
 * the ingredient's own, such as g. The first test follows purchase lines from typed text to rows,
 * total and cost warnings; the others cover which stock is listed and how arrived quantities are
 * counted.
 */
import { expect, test } from 'vitest'
import { existenciasVisibles, valorDeInventario } from '@/inventory/bodega/BodegaLeida.ts'
import { conInsumo, lineaVacia, renglonesDe } from '@/inventory/bodega/LineaInsumo.ts'
import { costosRaros, totalDeCompra } from '@/inventory/compras/Compra.ts'
import { cantidadLlegada, llegadaCompleta, tieneDiferencia } from '@/inventory/traspasos/Traspaso.ts'

const azucar = { id: 'azucar', name: 'Azúcar', unit: 'g' } as const
const refresco = { id: 'refresco', name: 'Refresco', unit: 'pza' } as const
const insumos = [azucar, refresco]

test('a purchase typed in kilos arrives in grams, and costs the same', () => {
  const kilos = { ...conInsumo(lineaVacia(), azucar), cantidad: '2', costo: '150' }
  const lineas = [
    kilos,
    { ...kilos, unidad: 'g', cantidad: '500', costo: '' },
    { ...conInsumo(kilos, refresco), cantidad: '24', costo: '12.5' },
    { ...lineaVacia(), cantidad: '9', costo: '1' },
    { ...kilos, cantidad: '' },
  ]
  // 2 kg at 150 a kilo becomes 2000 g at 150 / 1000 = 0.15. The line without an ingredient and the
  // one without a quantity give no row.
  expect(renglonesDe(lineas, insumos)).toEqual([
    { ingredient_id: 'azucar', cantidad: 2000, costo_unitario: 0.15 },
    { ingredient_id: 'azucar', cantidad: 500, costo_unitario: 0 },
    { ingredient_id: 'refresco', cantidad: 24, costo_unitario: 12.5 },
  ])
  // 300 + 0 + 300 + 9 + 0: the total also counts the line that names no ingredient.
  expect(totalDeCompra(lineas)).toBe(609)
  const existencias = [{ ingredient_id: 'azucar', cantidad: 1, minimo: 0, costo_promedio: 0.15 }]
  const raros = (costo: string, bodega = { insumos, existencias }) =>
    costosRaros(renglonesDe([{ ...kilos, costo }], insumos) ?? [], bodega)
  // 170 a kilo is close enough to the average of 150; 1500, ten times as much, is reported.
  expect([raros('170'), raros('1500')]).toEqual([[], ['Azúcar: $1,500.00/kg; el promedio es $150.00/kg']])
  // Without a stock row there is no average, so cost_per_unit is compared instead and the wording
  // changes.
  const primera = { insumos: [{ ...azucar, cost_per_unit: 0.16 }], existencias: [] }
  expect(raros('1500', primera)).toEqual(['Azúcar: $1,500.00/kg; costaba $160.00/kg'])
  // Left out, it would be missing on the shelf; taken for 0, it would make the rest look cheap.
  expect(renglonesDe([kilos, { ...kilos, cantidad: '1,500' }], insumos)).toBeNull()
  expect(renglonesDe([{ ...kilos, costo: 'abc' }], insumos)).toBeNull()
})

test('what the warehouse has or should have is seen', () => {
  const existencia = (ingredient_id: string, cantidad: number, minimo: number) => ({
    ingredient_id,
    cantidad,
    minimo,
    costo_promedio: 2,
  })
  // The soft drink is at 0 but has a minimum, so it is listed; sal has neither, nor an entry in
  // insumos.
  const existencias = [existencia('refresco', 0, 5), existencia('azucar', 3, 0), existencia('sal', 0, 0)]
  expect(existenciasVisibles(existencias, insumos).map(({ nombre }) => nombre)).toEqual([
    'Azúcar',
    'Refresco',
  ])
  expect(valorDeInventario(existencias)).toBe(6)
})

test('what arrived is counted in the first unit of each ingredient', () => {
  const item = { id: 1, cantidad_enviada: 2500, ingredient: azucar }
  const llega = (texto: string) => cantidadLlegada(item, { 1: texto })
  expect(llegadaCompleta([item])).toEqual({ 1: '2.5' })
  // An empty or negative text counts as 0, but one that is no number stays NaN and cannot pass for
  // nothing arrived.
  expect(['2.5', '', '-1', 'abc'].map(llega)).toEqual([2500, 0, 0, Number.NaN])
  expect(
    [2500, 2499.9, null].map((cantidad_recibida) => tieneDiferencia({ ...item, cantidad_recibida })),
  ).toEqual([false, true, false])
})
