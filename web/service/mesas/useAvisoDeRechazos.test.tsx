// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { ronda } from '@/pos/cola/pruebas/operaciones.ts'
import { useAvisoDeRechazos } from '@/service/mesas/useAvisoDeRechazos.ts'
import { avisar } from '@/ui/avisos.tsx'

const rechazada = (op_id: string, table_number: number) => {
  const { tipo, payload } = ronda('p')
  return { tipo, payload: { ...payload, table_number }, op_id, error: 'No' } as unknown as OperacionCola
}

test('one notice tells of all refusals, and none lies over the dialog that settles them', () => {
  const error = vi.spyOn(avisar, 'error').mockReturnValue(undefined)
  const retirar = vi.spyOn(avisar, 'retirar').mockReturnValue()
  const cinco = rechazada('a', 5)
  const { rerender } = renderHook(({ ops, resolviendo }) => useAvisoDeRechazos(ops, resolviendo, () => {}), {
    initialProps: { ops: [cinco], resolviendo: false },
  })
  rerender({ ops: [cinco, rechazada('b', 6)], resolviendo: false })
  expect(error.mock.calls.map(([titulo]) => titulo)).toEqual([
    'No se registró: Ronda mesa 5',
    'No se registró: Ronda mesa 5, Ronda mesa 6',
  ])
  expect(retirar).not.toHaveBeenCalled()
  rerender({ ops: [cinco, rechazada('b', 6), rechazada('c', 7)], resolviendo: true })
  expect(error).toHaveBeenCalledTimes(2)
  expect(retirar).toHaveBeenCalledOnce()
})
