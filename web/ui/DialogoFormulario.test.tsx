// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { confirmar } from '@/ui/confirmar.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

// Replaces `confirmar` with a mock, so no question is drawn and each test decides what the user
// would have answered.
vi.mock('@/ui/confirmar.tsx')

afterEach(cleanup)

test('a form that is being sent is neither closed nor sent again', async () => {
  // Kept open by hand, so that the form stays in the middle of sending until the test resolves it.
  const envio = Promise.withResolvers<void>()
  const enviar = vi.fn(() => envio.promise)
  const cerrar = vi.fn()
  render(
    <DialogoFormulario
      titulo="Retiro"
      accion="Retirar"
      haciendo="Retirando..."
      onEnviar={enviar}
      onCerrar={cerrar}
    >
      <Entrada aria-label="Monto" />
    </DialogoFormulario>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Retirar' }))
  // Tries the three ways to close and then the send button, whose name depends on whether the form
  // is being sent. Returns how often each callback has run since the start of the test.
  const intentar = (accion: string) => {
    fireEvent.click(screen.getByRole('button', { name: 'Cancelar' }))
    fireEvent.click(screen.getByRole('button', { name: 'Cerrar' }))
    fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' })
    fireEvent.click(screen.getByRole('button', { name: accion }))
    return [enviar.mock.calls.length, cerrar.mock.calls.length]
  }
  // The 1 is the press from before; none of the four attempts added anything.
  expect(intentar('Retirando...')).toEqual([1, 0])
  await act(async () => envio.resolve())
  // Cancelar, Cerrar and Escape now count one each, and the form is sent a second time. A form
  // that called `onCerrar` itself after sending would give 4.
  expect(intentar('Retirar')).toEqual([2, 3])
})

// Cancelar asks from `LARGO`, 25, upwards: "Mole" has 4 characters and goes without a word, the
// long name has 32 and is asked about. The other ways out ask about any text at all.
test.each([
  { escrito: '', cierra: 'Cerrar', pregunta: false },
  { escrito: 'Mole', cierra: 'Cerrar', pregunta: true },
  { escrito: 'Mole', cierra: 'beside', pregunta: true },
  { escrito: 'Mole', cierra: 'a link', pregunta: true },
  // It says what it does.
  { escrito: 'Mole', cierra: 'Cancelar', pregunta: false },
  { escrito: 'Mole poblano con pollo de rancho', cierra: 'Cancelar', pregunta: true },
])('with "$escrito" typed, $cierra asks first: $pregunta', async ({ escrito, cierra, pregunta }) => {
  vi.useFakeTimers()
  // The mock is shared by all rows, so the calls of the row before have to be cleared. The first
  // answer is no.
  vi.mocked(confirmar).mockClear().mockResolvedValue(false)
  const cerrar = vi.fn()
  render(
    <DialogoFormulario titulo="Receta" accion="Guardar" onEnviar={() => {}} onCerrar={cerrar}>
      <Entrada aria-label="Nombre" />
      <Entrada aria-label="Buscar" type="search" />
    </DialogoFormulario>,
  )
  // Moves the fake clock inside `act` and lets promises settle on the way. The first second
  // outlasts the 500 that the panel passes to `useRecienLlegado`, during which a tap beside it is
  // ignored.
  const pasa = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  // Right after it has appeared, a tap is not meant for it.
  await pasa(1_000)
  // Typed in every row, even the one that expects no question: what stands in a search field is
  // not a loss.
  fireEvent.input(screen.getByLabelText('Buscar'), { target: { value: 'chile' } })
  if (escrito) fireEvent.input(screen.getByLabelText('Nombre'), { target: { value: escrito } })
  async function intentar(): Promise<void> {
    // A link does not touch the dialog: it asks `puedePerderse`, which knows of the typed text
    // through `usePorPerder`. Here `cerrar` stands for leaving the page.
    if (cierra === 'a link') return void ((await puedePerderse()) && cerrar())
    if (cierra !== 'beside') return void fireEvent.click(screen.getByRole('button', { name: cierra }))
    fireEvent.pointerDown(document.body, { button: 0, pointerId: 1 })
    fireEvent.click(document.body)
  }
  await intentar()
  await pasa(10)
  // Where a question was asked, the no has kept the form open; elsewhere it has closed at the
  // first attempt.
  expect([vi.mocked(confirmar).mock.calls.length > 0, cerrar.mock.calls.length]).toEqual([
    pregunta,
    pregunta ? 0 : 1,
  ])
  // With a yes, the same way out has to lead through.
  vi.mocked(confirmar).mockResolvedValue(true)
  await intentar()
  await pasa(10)
  expect(cerrar).toHaveBeenCalled()
  vi.useRealTimers()
})

test('Enter sends a form unless it has several lines to look at', () => {
  const enter = (soloBoton: boolean) => {
    const { unmount } = render(
      <DialogoFormulario
        titulo="Recibir"
        accion="Confirmar"
        soloBoton={soloBoton}
        onEnviar={() => {}}
        onCerrar={() => {}}
      >
        <Entrada aria-label="Sal" />
      </DialogoFormulario>,
    )
    // False: the browser is kept from sending the form.
    const seguida = fireEvent.keyDown(screen.getByLabelText('Sal'), { key: 'Enter' })
    // Both forms have a field called "Sal", so the first must be gone before the second is
    // searched.
    unmount()
    return seguida
  }
  expect([enter(false), enter(true)]).toEqual([true, false])
})

// React passes events up its own tree, through portals too: the submit of the upper form would
// reach the `onSubmit` of the lower one, although their elements are not nested in the page.
test('a dialog opened from a form does not send that form', () => {
  const deAbajo = vi.fn()
  const deArriba = vi.fn()
  render(
    <DialogoFormulario titulo="Cobro" accion="Cobrar" onEnviar={deAbajo} onCerrar={() => {}}>
      <DialogoFormulario titulo="Nota" accion="Anotar" onEnviar={deArriba} onCerrar={() => {}}>
        <Entrada aria-label="Nota" />
      </DialogoFormulario>
    </DialogoFormulario>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Anotar' }))
  expect(deArriba).toHaveBeenCalledOnce()
  expect(deAbajo).not.toHaveBeenCalled()
})
