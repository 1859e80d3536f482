// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { useAvisoDeOtros } from '@/pos/sincronizacion/useAvisoDeOtros.ts'
import { anotarRondaImpresa } from '@/printing/estacion/rondasDeEsteEquipo.ts'
import { avisar } from '@/ui/avisos.tsx'

test('whoever takes a tablet over is told what is charged, and what the kitchen has not heard of', async () => {
  const alerta = vi.spyOn(avisar, 'alerta').mockImplementation(() => {})
  const ronda = (table_number: number, datos: object) => ({
    tipo: 'agregar_ronda',
    payload: {
      order_id: `de la ${table_number}`,
      batch_id: `${table_number}`,
      table_number,
      items: [],
      ...datos,
    },
  })
  const ops = [
    ronda(5, { imprime_sucursal: true }),
    ronda(6, { imprime_sucursal: false }),
    ronda(7, { imprime_sucursal: false }),
    { tipo: 'cobrar', payload: { order_ids: ['de la 7'], etiqueta: 'Mesa 7' } },
  ].map((op) => ({ ...op, estado: 'pendiente', depende_de: [], client_ts: new Date().toISOString() }))
  await almacenLocal().set('cola:ana:centro', { ops, mapa: {}, secuencia: 0 })
  anotarRondaImpresa('6')
  renderHook(() => useAvisoDeOtros({ userId: 'luis', branchId: 'centro' } as never))
  await waitFor(() => expect(alerta).toHaveBeenCalledTimes(3))
  expect(alerta.mock.calls.map(([, opciones]) => opciones?.descripcion)).toEqual([
    expect.stringContaining('Ronda mesa 5. Avisa a cocina y no las pidas otra vez'),
    expect.stringContaining('Ronda mesa 6. No las pidas otra vez'),
    expect.stringContaining('Ronda mesa 7, Cobro Mesa 7. No las cobres otra vez'),
  ])
})
