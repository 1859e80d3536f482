import { expect, test } from 'vitest'
import { AbiertasPorDireccion } from './abiertasPorDireccion.ts'

test('an address holds so many at a time, and all networks of a line five times as many', () => {
  const abiertas = new AbiertasPorDireccion(2)
  const abrir = (...direcciones: string[]) => direcciones.map((una) => abiertas.abrir(una))
  const [primera, , rechazada] = abrir('203.0.113.9', '203.0.113.9', '203.0.113.9')
  expect(rechazada).toBeNull()
  primera?.()
  expect(abrir('203.0.113.9', '203.0.113.10')).not.toContain(null)

  const redes = Array.from({ length: 11 }, (_, red) => `2001:db8:7:${red}::`)
  expect(abrir(...redes).map((una) => una !== null)).toEqual([...Array<boolean>(10).fill(true), false])
  expect(abrir('2001:db8:8:0::')).not.toContain(null)
})
