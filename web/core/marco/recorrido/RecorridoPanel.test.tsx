// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { RecorridoPanel } from '@/core/marco/recorrido/RecorridoPanel.tsx'
import { iniciarRecorrido } from '@/core/marco/recorrido/recorrido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'

/**
 * Supplies just the context values that this tree reads: a user id for the seen mark and a
 * company, here null. The casts stand in for the other fields.
 */
function Pagina() {
  return (
    <ContextoSesion value={{ user: { id: 'u1' } } as ValorSesion}>
      <ContextoEmpresa value={{ company: null } as ValorEmpresa}>
        <RecorridoPanel />
      </ContextoEmpresa>
    </ContextoSesion>
  )
}

test('the tour begins with the screen that it was started for, however late that arrives', () => {
  // No panel is mounted yet, so nobody hears the event; the pending start is picked up by the
  // effect on mount.
  iniciarRecorrido()
  const { unmount } = render(<Pagina />)
  screen.getByRole('dialog', { name: '¡Bienvenido a tu panel!' })

  unmount()
  // The first panel already took the start, so a second mount must stay closed until a new one is
  // made.
  render(<Pagina />)
  expect(screen.queryByRole('dialog')).toBeNull()
  act(iniciarRecorrido)
  screen.getByRole('dialog')
})
