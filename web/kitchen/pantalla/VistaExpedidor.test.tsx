// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { CocinaEnVivo } from '@/kitchen/comandas/CocinaEnVivo.ts'
import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'
import { UMBRALES_POR_OMISION } from '@/kitchen/pantalla/estadoTiempo.ts'
import { VistaExpedidor } from '@/kitchen/pantalla/VistaExpedidor.tsx'

const datos = {
  branchId: 'centro',
  productos: new Map(),
  areasActivas: new Set<string>(),
  categorias: new Map(),
  umbrales: UMBRALES_POR_OMISION,
}

const comandaDe = (mesa: number) =>
  ({ id: `${mesa}`, table_number: mesa, order_type: 'dine_in', created_at: '', items: [] }) as object

test('a round that has only just come under the finger is neither finished nor crossed off', async () => {
  vi.useFakeTimers()
  const marcarListo = vi.fn()
  const cocina = { marcarListo, tacharPlatillo: vi.fn() } as Partial<CocinaEnVivo> as CocinaEnVivo
  const vista = (...mesas: number[]) => (
    <VistaExpedidor
      cocina={cocina}
      comandas={mesas.map(comandaDe) as ComandaPantalla[]}
      leidas
      tachados={new Set()}
      datos={datos}
    />
  )
  const listo = () => fireEvent.click(screen.getByRole('button', { name: 'Listo' }))
  const terminadas = () => marcarListo.mock.calls.map(([{ id }]) => id)

  const { rerender } = render(vista(3, 4, 5, 6))
  // Its last dish was crossed off, and the finger is still on its way.
  rerender(vista(4, 5, 6))
  act(() => vi.advanceTimersByTime(500))
  listo()
  expect(terminadas()).toEqual([])
  act(() => vi.advanceTimersByTime(500))
  listo()
  rerender(vista(5, 6))
  listo()
  expect(terminadas()).toEqual(['4'])
  expect(document.activeElement?.textContent).toContain('MESA 5')
  act(() => vi.advanceTimersByTime(200))
  listo()
  expect(terminadas()).toEqual(['4', '5'])

  rerender(vista(6))
  await Promise.resolve()
  expect(screen.getByRole('listitem').style.pointerEvents).toBe('none')
  act(() => vi.advanceTimersByTime(1_000))
  rerender(vista(6, 7))
  // Whoever chooses a round means it.
  fireEvent.click(screen.getByRole('button', { name: /MESA 7/ }))
  listo()
  expect(terminadas()).toEqual(['4', '5', '7'])
  vi.useRealTimers()
})
