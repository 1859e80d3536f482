// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { SIN_CLUB } from '@/pos/club/EstadoClubCobro.ts'
import { PanelClubCobro } from '@/pos/club/PanelClubCobro.tsx'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const socia = {
  customer_id: 'c1',
  encontrado: true,
  activo: true,
  miembro: true,
  nombre: 'Rosa Gil',
  saldo: 300,
  puede_usar: true,
}

function Cobro({ dato }: { readonly dato: string }) {
  const [club, setClub] = useState(SIN_CLUB)
  return (
    <PanelClubCobro
      dato={dato}
      maxUsable={120}
      baseGanancia={120}
      conDescuento={false}
      valor={club}
      onCambio={setClub}
    />
  )
}

const mostrar = (dato: string) =>
  render(<Cobro dato={dato} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })

test('the code that a member says stays typed while the cashier looks at another page', async () => {
  const pedidas = fingirBackend({ club_buscar: () => socia })
  mostrar('5500112233')
  fireEvent.click(await screen.findByRole('button', { name: 'Usar saldo (hasta $120.00)' }))
  fireEvent.change(screen.getByLabelText('Código 6 dígitos'), { target: { value: '123456' } })
  await act(async () => window.dispatchEvent(new Event('visibilitychange')))
  expect(screen.getByLabelText('Código 6 dígitos')).toHaveProperty('value', '123456')
  expect(pedidas).toEqual(['club_buscar'])
})

test('a line that fails for a moment is told in words, and the member is found after it', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  let caida = true
  fingirBackend({
    health: () => ({}),
    club_buscar: () => (caida ? new Response('Bad Gateway', { status: 502 }) : socia),
  })
  mostrar('5500112255')
  expect(await screen.findByRole('alert')).toHaveProperty('textContent', 'No hay conexión con el servidor.')
  caida = false
  await act(() => vi.advanceTimersByTimeAsync(5_000))
  expect(await screen.findByText(/Rosa Gil/)).toBeDefined()
})

test('a refusal is read at once', async () => {
  fingirBackend({
    club_buscar: () => Response.json({ code: 'P0001', message: 'No tienes permiso' }, { status: 400 }),
  })
  mostrar('5500112244')
  expect(await screen.findByRole('alert')).toHaveProperty('textContent', 'No tienes permiso')
})
