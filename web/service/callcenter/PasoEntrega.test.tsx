// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import { destinoDeLlamada } from '@/service/callcenter/destinoDeLlamada.ts'
import { nuevaLlamada } from '@/service/callcenter/Llamada.ts'
import { PasoEntrega } from '@/service/callcenter/PasoEntrega.tsx'

// No lookup reaches a real map: each test lays down what `ubicarDireccion` answers.
vi.mock('@/ordering/entrega/ubicarDireccion.ts')
afterEach(() => {
  cleanup()
  onContinuar.mockClear()
})

const onContinuar = vi.fn()
/**
 * Plays the parent: it holds the call, merges each change into the latest state and works out the
 * destination again on every render. The starting address is long enough to be looked up.
 */
function Entrega() {
  const [llamada, setLlamada] = useState({ ...nuevaLlamada(), direccionNueva: 'Pino 3, Roma' })
  return (
    <PasoEntrega
      llamada={llamada}
      destino={destinoDeLlamada(llamada, [])}
      sucursales={[]}
      onCambio={(cambios) => setLlamada((actual) => ({ ...actual, ...cambios }))}
      onAtras={vi.fn()}
      // As the step is then.
      onContinuar={() => onContinuar(llamada.punto?.dir)}
    />
  )
}

function abrir() {
  render(<Entrega />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
}
const continuar = () => fireEvent.click(screen.getByRole('button', { name: 'Continuar' }))

test('one press goes on once the map has found the address, unless the customer has changed his mind meanwhile', async () => {
  // Kept open by hand, so that the test can type while the lookup is still running. Once resolved,
  // the same promise answers the later lookups at once.
  const hallar = Promise.withResolvers<{ lat: number; lng: number } | null>()
  vi.mocked(ubicarDireccion).mockReturnValue(hallar.promise)
  abrir()
  const escribir = (value: string) =>
    fireEvent.change(screen.getByLabelText(/^Escribe la dirección/), { target: { value } })
  continuar()
  escribir('Pino 30, Roma')
  // The answer is for 'Pino 3, Roma', but the field now says 'Pino 30, Roma', so the step must
  // stay.
  await act(async () => hallar.resolve({ lat: 19, lng: -99 }))
  expect(onContinuar).not.toHaveBeenCalled()
  const elegir = (modo: string) => fireEvent.click(screen.getByRole('button', { name: modo }))
  continuar()
  elegir('Recoger en sucursal')
  // Nothing happens inside: it only gives the lookup that is already answered, and the effects
  // after it, time to run.
  await act(async () => {})
  elegir('A domicilio')
  expect(onContinuar).not.toHaveBeenCalled()
  escribir('Pino 31, Roma')
  continuar()
  await act(async () => {})
  // One call in all, and it carries the new address: `onContinuar` ran from a render that already
  // had the point.
  expect(onContinuar.mock.calls).toEqual([['Pino 31, Roma']])
})

test('an address that could not be looked up is not said to be on no map, and is looked up again', async () => {
  // The first lookup fails and the second finds the address, so the second press gets through only
  // if the failure was not stored as a miss.
  vi.mocked(ubicarDireccion).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  vi.mocked(ubicarDireccion).mockResolvedValueOnce({ lat: 19, lng: -99 })
  abrir()
  await act(async () => continuar())
  expect(screen.queryByText(/No se encontró la dirección/)).toBeNull()
  await act(async () => continuar())
  expect(onContinuar.mock.calls).toEqual([['Pino 3, Roma']])
})
