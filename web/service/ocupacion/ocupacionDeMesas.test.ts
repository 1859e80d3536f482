import { expect, test } from 'vitest'
import { ocupacionDeMesas } from '@/service/ocupacion/ocupacionDeMesas.ts'

const mesas = [
  { id: 'm1', floor_plan_area_id: 'sala' },
  { id: 'm2', floor_plan_area_id: null },
  { id: 'm3', floor_plan_area_id: 'otra sala' },
]
const zonas = [
  { id: 'sala', name: 'Sala' },
  { id: 'otra sala', name: 'Sala' },
]
const pedidos = (...deMesas: string[]) => deMesas.map((table_id) => ({ table_id }))

test('areas of one name are one, and tables that are gone had their guests too', () => {
  const { tables, areas } = ocupacionDeMesas(pedidos('m2', 'm2', 'm3', 'm1', 'm2', 'ya no'), mesas, zonas)
  expect(tables.map(({ orderCount, percentage }) => [orderCount, percentage])).toEqual([
    [1, 17],
    [3, 50],
    [1, 17],
  ])
  expect(areas).toEqual([
    { name: 'Sin zona', count: 3, percentage: 50 },
    { name: 'Sala', count: 2, percentage: 33 },
  ])
})

test('before the first order nothing is used', () => {
  expect(ocupacionDeMesas([], mesas, zonas).areas).toEqual([
    { name: 'Sala', count: 0, percentage: 0 },
    { name: 'Sin zona', count: 0, percentage: 0 },
  ])
})
