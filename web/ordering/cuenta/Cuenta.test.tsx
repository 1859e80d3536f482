// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { type InitialEntry, MemoryRouter, useLocation } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import Cuenta from '@/ordering/Cuenta.tsx'
import MisPedidos from '@/ordering/MisPedidos.tsx'
import { ContextoCarrito, type ValorCarrito } from '@/site/carrito/useCart.ts'
import { ContextoCliente, type ValorCliente } from '@/site/cliente/useCustomer.ts'
import { avisar } from '@/ui/avisos.tsx'

vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: async () => 'de-ana' }))
vi.mock('@/site/analitica/rastrearEvento.ts', () => ({ rastrearEvento: vi.fn() }))
const avisos: string[] = []
beforeEach(() => {
  for (const tipo of ['exito', 'nota', 'error'] as const) {
    vi.spyOn(avisar, tipo).mockImplementation((titulo, { descripcion = '' } = {}) => {
      avisos.push(`${titulo} ${descripcion}`.trim())
    })
  }
})
afterEach(() => {
  cleanup()
  avisos.length = 0
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

function Direccion() {
  const { pathname, search } = useLocation()
  return <output>{pathname + search}</output>
}

const add = vi.fn<ValorCarrito['add']>()

function abrir(ruta: InitialEntry, pagina: ReactNode, user: object | null = null): void {
  const sesion = { user, loading: false, roleLoading: false } as ValorSesion
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ContextoSesion value={sesion}>
        <ContextoCliente value={{ isCustomer: user !== null } as ValorCliente}>
          <ContextoCarrito value={{ add, setOpen: vi.fn() } as Partial<ValorCarrito> as ValorCarrito}>
            <MemoryRouter initialEntries={[ruta]}>
              {pagina}
              <Direccion />
            </MemoryRouter>
          </ContextoCarrito>
        </ContextoCliente>
      </ContextoSesion>
    </QueryClientProvider>,
  )
}

const escribir = (campos: Record<string, string>) => {
  for (const [campo, value] of Object.entries(campos)) {
    fireEvent.change(screen.getByLabelText(campo), { target: { value } })
  }
}
const enviar = () => act(async () => void fireEvent.submit(document.querySelector('form') as HTMLFormElement))
const direccion = () => document.querySelector('output')?.textContent
const ANA = {
  Nombre: ' Ana Ruiz ',
  Teléfono: '55 1234 5678',
  'Correo electrónico': ' ana@x.mx ',
  Contraseña: 'secreta',
}

test('whoever is signed in goes on to where he came from, and never to another site', () => {
  fingirBackend({})
  abrir('/entrar?next=/checkout', <Cuenta mode="login" />, { id: 'ana' })
  expect(direccion()).toBe('/checkout')
  cleanup()
  abrir('/registro?next=//malo.test/x', <Cuenta mode="register" />, { id: 'ana' })
  expect(direccion()).toBe('/')
})

test('a code proves the number once, also when the account is refused after it', async () => {
  const probados: unknown[] = []
  fingirBackend({
    'verificar-telefono': ({ cuerpo }) => {
      const { accion, codigo } = cuerpo as Record<string, string>
      if (accion === 'estado') return {}
      if (accion === 'enviar') return { ok: false, espera: 40, error: 'Espera' }
      probados.push(codigo)
      return { ok: true, token: 'prueba' }
    },
  })
  const signUp = vi
    .spyOn(clienteBackend.auth, 'signUp')
    .mockResolvedValueOnce({ data: {}, error: new Error('Weak password') } as never)
    .mockResolvedValueOnce({ data: { user: { identities: [] }, session: null }, error: null } as never)
  abrir('/registro?next=/checkout', <Cuenta mode="register" />)
  escribir(ANA)
  await enviar()
  expect(avisos).toEqual(['No se pudo mandar el código Espera'])
  expect(screen.getByLabelText('Nombre')).toHaveProperty('value', ANA.Nombre)

  fingirBackend({
    'verificar-telefono': ({ cuerpo }) => {
      const { accion, codigo } = cuerpo as Record<string, string>
      if (accion === 'verificar') probados.push(codigo)
      return { ok: true, token: 'prueba' }
    },
  })
  await enviar()
  expect(screen.getByText(/Te mandamos un código por SMS al/).textContent).toContain('5512345678')
  expect(screen.getByRole('button', { name: 'Reenviar en 60 s' })).toHaveProperty('disabled', true)
  escribir({ 'Código de 6 dígitos': '12-34567' })
  await enviar()
  expect(avisos.at(-1)).toBe('No se pudo crear la cuenta Weak password')
  await enviar()
  expect(probados).toEqual(['123456'])
  expect(signUp.mock.lastCall?.[0]).toMatchObject({
    email: 'ana@x.mx',
    options: {
      data: {
        full_name: 'Ana Ruiz',
        phone: '5512345678',
        is_customer: true,
        acepta_promos: false,
        phone_token: 'prueba',
      },
    },
  })
  expect(avisos.at(-1)).toContain('Ese correo ya tiene cuenta')
  expect(direccion()).toBe('/entrar?next=%2Fcheckout')
})

test('without codes one press makes the account', async () => {
  fingirBackend({ 'verificar-telefono': () => ({ activo: false }) })
  const signUp = vi
    .spyOn(clienteBackend.auth, 'signUp')
    .mockResolvedValue({ data: { user: {}, session: null }, error: null } as never)
  abrir('/registro', <Cuenta mode="register" />)
  expect(await screen.findByRole('button', { name: 'Crear cuenta' })).toBeDefined()
  escribir(ANA)
  await enviar()
  expect(signUp.mock.lastCall?.[0].options?.data).not.toHaveProperty('phone_token')
  expect(avisos).toEqual([expect.stringContaining('Revisa tu correo')])
  expect(direccion()).toBe('/entrar')
})

test('a number signs in with its password, or says why not', async () => {
  const respuestas = [
    { error: 'Número o contraseña incorrectos.' },
    { access_token: 'a', refresh_token: 'r' },
  ]
  fingirBackend({
    'login-telefono': ({ cuerpo }) => {
      expect(cuerpo).toEqual({ telefono: '5512345678', password: 'secreta' })
      return respuestas.shift()
    },
  })
  const setSession = vi
    .spyOn(clienteBackend.auth, 'setSession')
    .mockResolvedValue({ data: {}, error: null } as never)
  abrir('/entrar', <Cuenta mode="login" />)
  escribir({ Celular: '55-1234-5678', Contraseña: 'secreta' })
  await enviar()
  expect(avisos).toEqual(['No se pudo iniciar sesión Número o contraseña incorrectos.'])
  await enviar()
  expect(setSession).toHaveBeenCalledWith({ access_token: 'a', refresh_token: 'r' })
  fingirBackend({})
  await enviar()
  expect(avisos.at(-1)).toBe('No se pudo iniciar sesión No se pudo conectar. Revisa tu internet.')

  // The link in his mail has run out: without another one he would go round in a circle.
  fingirBackend({ 'login-telefono': () => ({ error: 'Confirma', correo: 'ana@x.mx' }) })
  const resend = vi.spyOn(clienteBackend.auth, 'resend').mockResolvedValue({ data: {}, error: null } as never)
  await enviar()
  await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Mandarme otro enlace' })))
  expect(resend).toHaveBeenCalledWith(expect.objectContaining({ type: 'signup', email: 'ana@x.mx' }))
})

test('a page that asks to sign in is where one comes back to', async () => {
  fingirBackend({})
  abrir('/mis-pedidos', <MisPedidos />)
  fireEvent.click(screen.getByRole('link', { name: 'Iniciar sesión' }))
  expect(direccion()).toBe('/entrar')
  cleanup()
  const desde = { pathname: '/entrar', state: { desde: '/mis-pedidos' } }
  abrir(desde, <Cuenta mode="login" />, { id: 'ana' })
  expect(direccion()).toBe('/mis-pedidos')
})

test('nothing is ordered again while nobody knows what there is to choose', async () => {
  const renglon = {
    product_id: 'te',
    product_name: 'Té',
    quantity: 1,
    unit_price: 30,
    subtotal: 30,
    notes: null,
  }
  const cuenta = { total: 65, delivery_fee: 35, discount_amount: 10 }
  const orders = [
    { id: '1', status: 'cancelado', created_at: '2027-01-01', ...cuenta, order_items: [renglon] },
  ]
  const leidos = { products: () => [], product_proteins: () => [] }
  const roto = () => Response.json({ message: 'x' }, { status: 500 })
  fingirBackend({ 'public-menu': () => ({ orders }), ...leidos, product_armado: roto })
  abrir('/mis-pedidos', <MisPedidos />, { id: 'ana' })
  const boton = await screen.findByRole('button', { name: 'Volver a pedir' })
  expect(screen.queryByRole('link', { name: 'Seguir pedido' })).toBeNull()
  // What it lists adds up to its total.
  expect(screen.getAllByRole('definition').map(({ textContent }) => textContent)).toEqual([
    '$30.00',
    '−$10.00',
    '$35.00',
    '$55.00',
  ])
  fireEvent.click(boton)
  await waitFor(() => expect(avisos).toEqual(['No se pudieron re-agregar los productos']))
  expect(add).not.toHaveBeenCalled()

  fingirBackend({ ...leidos, product_armado: () => [] })
  fireEvent.click(boton)
  await waitFor(() => expect(avisos.at(-1)).toBe('Productos agregados al carrito'))
  expect(add).toHaveBeenCalledOnce()
})

test('whoever made the account a moment ago, and never heard so, is signed in to it', async () => {
  fingirBackend({ 'verificar-telefono': () => ({ activo: false }) })
  vi.spyOn(clienteBackend.auth, 'signUp').mockResolvedValue({
    data: { user: { identities: [] }, session: null },
    error: null,
  } as never)
  const entrar = vi
    .spyOn(clienteBackend.auth, 'signInWithPassword')
    .mockResolvedValue({ error: null } as never)
  abrir('/registro', <Cuenta mode="register" />)
  await act(async () => {})
  escribir(ANA)
  await enviar()
  expect(entrar).toHaveBeenCalledWith({ email: 'ana@x.mx', password: 'secreta' })
  expect(avisos).toEqual(['¡Cuenta creada! 🎉 Ya puedes ordenar.'])

  // Pressed again before the letter was read.
  entrar.mockResolvedValue({ error: {} } as never)
  const error = { code: 'over_email_send_rate_limit', message: 'only request this after 43 seconds.' }
  vi.spyOn(clienteBackend.auth, 'signUp').mockResolvedValue({ data: {}, error } as never)
  await enviar()
  expect(avisos.at(-1)).toContain('Revisa tu correo')
})
