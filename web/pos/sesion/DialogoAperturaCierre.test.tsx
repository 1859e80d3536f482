// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { expect, test, vi } from 'vitest'
import type { CierreCaja } from '@/pos/sesion/CierreCaja.tsx'
import { DialogoAperturaCierre } from '@/pos/sesion/DialogoAperturaCierre.tsx'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

vi.mock('@/pos/sesion/CierreCaja.tsx', () => ({
  CierreCaja: ({ conteo, onConteo }: ComponentProps<typeof CierreCaja>) => (
    <input value={conteo.contado} onChange={({ target }) => onConteo({ contado: target.value, notas: '' })} />
  ),
}))

test('what was counted waits while the dialog is closed, and is forgotten with its session', () => {
  // Each rerender keeps the same component instance, as the parent does when it only switches
  // abierto; a fresh render would lose the count and prove nothing.
  const dialogo = (id: string, open = true) => (
    <DialogoAperturaCierre
      abierto={open}
      onCerrar={() => {}}
      currentSession={{ id } as SesionCaja}
      onSessionChange={() => {}}
      sinInternet={false}
      gestor={null}
      bloqueoCierre={null}
    />
  )
  const contado = () => screen.getByRole<HTMLInputElement>('textbox').value
  const { rerender } = render(dialogo('ayer'))
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '4000' } })
  rerender(dialogo('ayer', false))
  rerender(dialogo('ayer'))
  expect(contado()).toBe('4000')
  // Yesterday's cash session was closed on another device.
  rerender(dialogo('hoy'))
  // The count is still stored under 'ayer', but the id no longer matches, so an empty one is
  // shown.
  expect(contado()).toBe('')
})
