// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { RoleGuard } from '@/app/rutas/RoleGuard.tsx'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import { ContextoSucursal, useBranch, type ValorSucursal } from '@/core/sucursal/useBranch.ts'

const sesion = { user: { id: 'u1' }, role: 'cajero', companyId: 'c1', loading: false, roleLoading: false }
const datos = new QueryClient()
afterEach(cleanup)

interface PaginaProps {
  readonly sucursal: string | null
  readonly buscando?: boolean
  readonly paraTodas?: boolean
}

function Pagina({ sucursal, buscando = !sucursal, paraTodas = false }: PaginaProps) {
  return (
    <QueryClientProvider client={datos}>
      <MemoryRouter>
        <ContextoSesion value={sesion as ValorSesion}>
          <ContextoSucursal value={{ currentBranchId: sucursal, loading: buscando } as ValorSucursal}>
            <RoleGuard allowedRoles={['cajero']} paraTodas={paraTodas}>
              <input aria-label="Notas" />
            </RoleGuard>
          </ContextoSucursal>
        </ContextoSesion>
      </MemoryRouter>
    </QueryClientProvider>
  )
}

test('another branch begins with an empty screen; the first branch to be known keeps what was typed', () => {
  const { rerender } = render(<Pagina sucursal={null} />)
  const notas = () => screen.getByLabelText<HTMLInputElement>('Notas')
  fireEvent.change(notas(), { target: { value: 'sin cebolla' } })
  for (const [sucursal, queda] of [
    ['centro', 'sin cebolla'],
    [null, 'sin cebolla'],
    ['centro', 'sin cebolla'],
    ['norte', ''],
  ] as const) {
    rerender(<Pagina sucursal={sucursal} />)
    expect(notas().value).toBe(queda)
  }
})

test('a screen for all branches keeps what was typed', () => {
  const { rerender } = render(<Pagina sucursal="centro" paraTodas />)
  const notas = screen.getByLabelText<HTMLInputElement>('Notas')
  fireEvent.change(notas, { target: { value: 'sin cebolla' } })
  rerender(<Pagina sucursal="norte" paraTodas />)
  expect(notas.isConnected).toBe(true)
})

test('a cashier without a branch is told so, and does not stand before a till that sends nothing', () => {
  render(<Pagina sucursal={null} buscando={false} />)
  screen.getByText(/que le dé una sucursal/)
  expect(screen.queryByLabelText('Notas')).toBeNull()
})

const Nombres = () => (
  <p>
    {useBranch()
      .branches.map(({ name }) => name)
      .join(', ')}
  </p>
)

test('a closed branch can be chosen where something is read back, and is left where people work', () => {
  const [norte, centro] = [
    { id: 'norte', name: 'Norte', is_active: true },
    { id: 'centro', name: 'Centro', is_active: false },
  ]
  const elegidas: (string | null)[] = []
  const valor = {
    ...{
      branches: [norte],
      cerradas: [centro],
      currentBranch: centro,
      currentBranchId: 'centro',
      loading: false,
    },
    setCurrentBranch: (id: string | null) => void elegidas.push(id),
  }
  const abrir = (conCerradas: boolean) =>
    render(
      <MemoryRouter>
        <QueryClientProvider client={datos}>
          <ContextoSesion value={sesion as ValorSesion}>
            <ContextoSucursal value={valor as unknown as ValorSucursal}>
              <RoleGuard allowedRoles={['cajero']} conCerradas={conCerradas}>
                <Nombres />
              </RoleGuard>
            </ContextoSucursal>
          </ContextoSesion>
        </QueryClientProvider>
      </MemoryRouter>,
    )
  abrir(true)
  screen.getByText('Norte, Centro')
  expect(elegidas).toEqual([])
  cleanup()
  abrir(false)
  expect([screen.queryByText(/Norte/), elegidas]).toEqual([null, [null]])
})
