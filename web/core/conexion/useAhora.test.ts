// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { notarHoraServidor } from '@/core/conexion/horaServidor.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'

test('a till whose clock is two hours off does not take every account for late', () => {
  const adelanto = 2 * 3_600_000
  const date = new Date(Date.now() + adelanto).toUTCString()
  notarHoraServidor(new Response(null, { headers: { date } }))
  const { result } = renderHook(() => useAhora(30_000))
  expect(Math.round((result.current - Date.now()) / 60_000)).toBe(120)
})
