// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'

afterEach(cleanup)

test('the tab stands in the address, unless it is the usual one', () => {
  const { result } = renderHook(() => ({ tab: useTabParam('ventas'), direccion: useLocation() }), {
    wrapper: ({ children }) => (
      <MemoryRouter initialEntries={['/pos/reportes?dias=7&tab=caja']}>{children}</MemoryRouter>
    ),
  })
  expect(result.current.tab[0]).toBe('caja')
  act(() => result.current.tab[1]('tiempos'))
  expect(result.current.direccion.search).toBe('?dias=7&tab=tiempos')
  act(() => result.current.tab[1]('ventas'))
  expect(result.current.tab[0]).toBe('ventas')
  expect(result.current.direccion.search).toBe('?dias=7')
})
