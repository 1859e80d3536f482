import { expect, test } from 'vitest'
import { type Asignacion, estadisticasEntregas } from '@/reports/entregas/estadisticasEntregas.ts'
import { minutosEntre } from '@/reports/entregas/tiemposDeEntrega.ts'

const a = (hora: string) => `2027-01-02T${hora}Z`
const asignacion = (datos: Partial<Asignacion>): Asignacion => ({
  id: crypto.randomUUID(),
  driver_id: 'kevin',
  status: 'delivered',
  assigned_at: a('18:00:00'),
  started_at: a('18:10:00'),
  delivered_at: a('18:22:59'),
  ...datos,
})

test('only deliveries with both times count in an average, by minutes that are over', () => {
  const estadisticas = estadisticasEntregas(
    [
      asignacion({ id: 'de-eva', driver_id: 'ana', started_at: a('18:00:00') }),
      asignacion({}),
      asignacion({ started_at: a('18:15:00') }),
      asignacion({ started_at: null }),
      asignacion({
        delivered_at: '2027-01-01T18:22:59Z',
        started_at: '2027-01-01T18:00:00Z',
        driver_id: 'ana',
      }),
      // Said the next morning: it would make an hour and a half of his quarter.
      asignacion({ started_at: '2027-01-01T20:00:00Z' }),
      asignacion({
        status: 'en_route',
        delivered_at: null,
      }),
    ],
    new Map([['kevin', 'Kevin']]),
    new Map([['de-eva', { customer_name: 'Eva', customer_address: null }]]),
    Date.parse('2027-01-02T00:00:00Z'),
  )
  expect(estadisticas).toMatchObject({
    totalDeliveries: 7,
    completedToday: 5,
    // 22, 12, 7 and 22 minutes
    avgDeliveryTime: 16,
    driverStats: [
      { driver_name: 'Kevin', completed: 3, avgTime: 10 },
      { driver_name: 'Desconocido', completed: 2, avgTime: 22 },
    ],
  })
  expect(estadisticas.recentDeliveries[0]).toMatchObject({
    customer_name: 'Eva',
    customer_address: 'Sin dirección',
  })
  expect(estadisticas.recentDeliveries[6]).toMatchObject({
    customer_name: 'Cliente',
    customer_address: 'Sin dirección',
    delivery_time_minutes: null,
  })
  expect(minutosEntre(a('18:00:00'), a('18:12:30'))).toBe(13)
})
