// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { AnfitrionAvisos, avisar } from '@/ui/avisos.tsx'

afterEach(() => {
  // The faked clock outlives a test unless it is put back here.
  vi.useRealTimers()
  cleanup()
})

test('what comes while a message stands is added to it, and begins anew once it has gone', async () => {
  // Loaded before the clock is faked, so that the import which `avisar` waits for is already there
  // when the message is sent.
  await import('@/ui/ListaAvisos.tsx')
  vi.useFakeTimers()
  render(<AnfitrionAvisos />)
  // A screen reader has to know the place before something is said there.
  const lugar = document.querySelector('[aria-live]')
  const decir = (...lista: string[]) =>
    act(async () => {
      avisar.nota('Cocina terminó', { lista })
      await vi.advanceTimersByTimeAsync(1_000)
    })
  await decir('Mesa 4')
  // Comes 1,000 ms after the first, which stands for 4,000, so the lists are joined; the repeated
  // table is named once.
  await decir('Mesa 4', 'Mesa 5')
  expect(screen.getByText('Mesa 4, Mesa 5').closest('[aria-live]')).toBe(lugar)
  // With the second already spent in `decir` this makes 6,000 ms, past the 4,000 of a note.
  await act(() => vi.advanceTimersByTimeAsync(5_000))
  await decir('Mesa 6')
  // The whole text has to match, so a list still joined to the earlier tables would not be found.
  expect(screen.getByText('Mesa 6')).toBeDefined()
})

test.each([
  ['the field is filled in', () => fireEvent.input(screen.getByRole('textbox'))],
  ['the dialog is closed', () => fireEvent.keyDown(document.body, { key: 'Escape' })],
])('what asks for something else goes once %s, and what went wrong stays', async (_, seguir) => {
  await import('@/ui/ListaAvisos.tsx')
  vi.useFakeTimers()
  const guardar = () => {
    avisar.error('Escribe el nombre')
    // By then the click is no longer being answered, so this error is not tied to the next action.
    setTimeout(() => avisar.error('No se guardó'), 100)
  }
  render(
    <>
      <AnfitrionAvisos />
      <button type="button" onClick={guardar}>
        Guardar
      </button>
      <input />
    </>,
  )
  await act(async () => {
    fireEvent.click(screen.getByText('Guardar'))
    await vi.advanceTimersByTimeAsync(1_000)
  })
  expect(screen.queryByText('Escribe el nombre')).not.toBeNull()
  await act(async () => {
    seguir()
  })
  // The message leaves step by step, each drawn before the next.
  for (let paso = 0; paso < 3; paso++) await act(() => vi.advanceTimersByTimeAsync(300))
  // Only about 1,900 ms have passed, and an error stands for 8,000: it was the action that removed
  // it, not the clock.
  expect(screen.queryByText('Escribe el nombre')).toBeNull()
  expect(screen.queryByText('No se guardó')).not.toBeNull()
})

test('what went wrong with a form is over once it is sent again', async () => {
  await import('@/ui/ListaAvisos.tsx')
  vi.useFakeTimers()
  render(
    <>
      <AnfitrionAvisos />
      {['Guardar', 'Imprimir'].map((nombre) => (
        <form key={nombre} onSubmit={(evento) => evento.preventDefault()}>
          <button type="submit">{nombre}</button>
        </form>
      ))}
    </>,
  )
  const enviar = async (nombre: string) => {
    fireEvent.click(screen.getByText(nombre))
    for (let paso = 0; paso < 3; paso++) await act(() => vi.advanceTimersByTimeAsync(300))
  }
  await enviar('Guardar')
  // Said outside any press, so it is tied to the form sent last, the one of "Guardar".
  avisar.error('No hay conexión')
  // Sending another form leaves the message alone, since only the form it is tied to takes it
  // away.
  await enviar('Imprimir')
  expect(screen.queryByText('No hay conexión')).not.toBeNull()
  await enviar('Guardar')
  expect(screen.queryByText('No hay conexión')).toBeNull()
})
