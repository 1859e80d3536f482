import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { compararSucursales } from '@/reports/panel/compararSucursales.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('after midnight one branch goes on with its evening, one has closed, and one has had breakfast', async () => {
  // 01:30 in Mexico, 08:30 in Madrid.
  vi.useFakeTimers({ now: new Date('2027-01-04T07:30:00Z'), toFake: ['Date'] })
  const sucursales = [
    { id: 'abierta', name: 'Roma', timezone: 'America/Mexico_City' },
    { id: 'cerrada', name: 'Condesa', timezone: 'America/Mexico_City' },
    { id: 'lejos', name: 'Sol', timezone: 'Europe/Madrid' },
  ]
  fingirBackend({
    servicio_de_sucursal: ({ cuerpo }) => ({
      abre: '08:00',
      cierra: '23:00',
      cajas: JSON.stringify(cuerpo).includes('abierta') ? ['2027-01-03T18:00:00Z'] : [],
    }),
    ventas_periodo: () => ({
      dias: sucursales.flatMap(({ id: branch_id }) => [
        { branch_id, dia: '2027-01-03', venta: 100, cuentas: 1 },
        { branch_id, dia: '2027-01-04', venta: 20, cuentas: 1 },
      ]),
    }),
  })
  const ventas = await compararSucursales(sucursales)
  expect(sucursales.map(({ id }) => ventas.get(id))).toEqual([
    { hoy: 120, cuentas: 2, mes: 120 },
    { hoy: 20, cuentas: 1, mes: 120 },
    { hoy: 20, cuentas: 1, mes: 120 },
  ])
})
