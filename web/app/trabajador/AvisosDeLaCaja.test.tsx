// @vitest-environment happy-dom
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { AvisosDeLaCaja } from '@/app/trabajador/AvisosDeLaCaja.tsx'
import { LugarDePendientes } from '@/ui/LugarDePendientes.tsx'
import { usePreguntarAlSalir } from '@/ui/usePreguntarAlSalir.ts'
import { avisoFlotante } from '../../../desktop/puente/avisoFlotante.ts'

test("the register's notices stand in the till's bar, and reload no ticket away without a question", async () => {
  // AvisosDeLaCaja only asks whether the key exists on window, so an empty object will do, but it
  // must be there before the effect runs.
  vi.stubGlobal('tavrixCaja', {})
  const [recargar, seguro] = [vi.fn(), vi.fn(async () => false)]
  renderHook(() => usePreguntarAlSalir(true, seguro))
  render(
    <>
      <header>
        <LugarDePendientes />
      </header>
      <AvisosDeLaCaja />
    </>,
  )
  // The notice arrives after mounting, so it is the MutationObserver on the body that has to find
  // it, and the async act leaves time for its callback.
  await act(async () =>
    avisoFlotante({
      id: 'tavrix-caja-aviso',
      lado: 'left',
      mensaje: 'Volvió el internet.',
      principal: { texto: 'Recargar', alPulsar: recargar },
      secundario: { texto: 'Después', alPulsar: () => {} },
    }),
  )
  // Hidden, not removed: its own buttons are still pressed later on.
  expect(document.getElementById('tavrix-caja-aviso')?.hidden).toBe(true)
  expect(screen.getByRole('banner').textContent).toContain('Volvió el internet.')
  fireEvent.click(screen.getByRole('button', { name: 'Recargar' }))
  const pulsar = () =>
    act(async () => {
      const [boton] = screen.getByRole('dialog').querySelectorAll<HTMLElement>('button:not([hidden])')
      boton?.click()
    })
  await pulsar()
  expect([seguro.mock.calls.length, recargar.mock.calls.length]).toEqual([1, 0])
  // The dialog is still open after the refusal, so the second press answers the same question
  // without another click on Recargar.
  seguro.mockResolvedValue(true)
  await pulsar()
  expect(recargar).toHaveBeenCalledOnce()
  // The bar empties once the notice has left the body and mirar finds none.
  expect(screen.getByRole('banner').textContent).toBe('')
})
