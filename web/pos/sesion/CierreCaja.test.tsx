// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import { ContextoSucursal, type ValorSucursal } from '@/core/sucursal/useBranch.ts'
import { CierreCaja } from '@/pos/sesion/CierreCaja.tsx'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

// Runs the real dialog with its queries against a fake backend, and moves the clock by hand so
// that the repeated reading can be seen without waiting for it.
test('an account that somebody charges while the cashier counts holds the closing back no longer', async () => {
  vi.useFakeTimers()
  // The orders handler reads this variable at each request, so emptying it later plays the
  // charging of the table.
  let abiertas = [{ table_id: 'mesa', is_takeaway: false }]
  fingirBackend({
    health: () => ({}),
    // A dinner was given away when it was charged.
    orders: ({ url }) =>
      url.searchParams.has('discount_reason') ? [{ id: 'regalada', is_takeaway: true }] : abiertas,
    pagos_de_pedidos: () => [],
    cash_withdrawals: () => [],
    // The dialog asks for a count without rows, which arrives in the content-range header: here
    // none was registered as consumption.
    internal_consumption: () => new Response(null, { headers: { 'content-range': '*/0' } }),
  })
  const sesion = { id: 'caja', branch_id: 'centro', opened_at: '2027-01-01T18:00:00Z', opening_balance: 500 }
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ContextoSesion value={{ role: 'cajero' } as ValorSesion}>
        <ContextoSucursal value={{ currentBranchId: 'centro' } as ValorSucursal}>
          <CierreCaja
            sesion={sesion as SesionCaja}
            conteo={{ contado: '', notas: '' }}
            onConteo={() => {}}
            sinInternet={false}
            bloqueo={null}
            onCerrada={() => {}}
            onCerrar={() => {}}
          />
        </ContextoSucursal>
      </ContextoSesion>
    </QueryClientProvider>,
  )
  // Long enough for the first answers to arrive, and far short of the ten seconds after which the
  // dialog reads again.
  await act(() => vi.advanceTimersByTimeAsync(100))
  expect(screen.queryByText('1 mesa(s) con cuenta abierta')).not.toBeNull()
  expect(screen.queryByText('Falta cobrar: 1 mesa(s)')).not.toBeNull()
  abiertas = []
  // One full refetchInterval passes, and the accounts are read again, now without the table.
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(screen.queryByText('1 mesa(s) con cuenta abierta')).toBeNull()
  expect(screen.queryByText(/^Falta cobrar/)).toBeNull()
  // Consumption is 0 and one courtesy was given when charging, so 0 + 1 = 1 record is enough to
  // let the cashier declare that all is registered.
  expect(screen.getByRole('button', { name: /^Ya está registrado/ })).toHaveProperty('disabled', false)
  expect(screen.queryByText(/^Una cortesía .* no la registres otra vez/)).not.toBeNull()
  vi.useRealTimers()
})
