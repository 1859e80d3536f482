// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { avisoFlotante } from './avisoFlotante.ts'

test('a note obeys nobody who has had no time to read it', () => {
  // Must come before the note is made: its buttons are enabled by a timer that would otherwise run
  // on real time.
  vi.useFakeTimers()
  const recargar = vi.fn()
  const nada = { texto: 'Después', alPulsar: () => {} }
  const principal = { texto: 'Recargar', alPulsar: recargar }
  avisoFlotante({ id: 'aviso', lado: 'left', mensaje: 'Volvió el internet.', principal, secundario: nada })
  const pulsar = () => document.querySelector('button')?.click()
  // The first button is the main one, and it is still disabled, so this click is lost.
  pulsar()
  expect(recargar).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1_000)
  pulsar()
  expect(recargar).toHaveBeenCalledOnce()
  expect(document.getElementById('aviso')).toBeNull()
  vi.useRealTimers()
})
