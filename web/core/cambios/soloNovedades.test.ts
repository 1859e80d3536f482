/*
 * Feeds rows to the filter for one table and counts which get through; each step builds on the
 * rows remembered before it.
 */
import { expect, test, vi } from 'vitest'
import type { Cambio } from '@/core/cambios/abrirCanal.ts'
import { soloNovedades } from '@/core/cambios/soloNovedades.ts'

test('a driver on the move is no news; a driver who arrives is', () => {
  const recargar = vi.fn()
  const alCambiar = soloNovedades('delivery_assignments', recargar)
  const cambiar = (fila: object) => alCambiar({ new: fila } as Cambio)
  const entrega = { id: 'a', status: 'en_route', current_lat: 1 }
  cambiar(entrega)
  cambiar({ ...entrega, current_lat: 2 })
  expect(recargar).toHaveBeenCalledTimes(1)
  cambiar({ ...entrega, current_lat: 2, status: 'delivered' })
  // An unknown id is news, and a row without an id cannot be compared, so it passes too.
  cambiar({ ...entrega, id: 'b' })
  cambiar({})
  expect(recargar).toHaveBeenCalledTimes(4)
})
