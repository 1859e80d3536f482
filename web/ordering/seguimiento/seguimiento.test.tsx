// @vitest-environment happy-dom
import { focusManager, QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import EstadoPedido from '@/ordering/EstadoPedido.tsx'
import SeguimientoPedido from '@/ordering/SeguimientoPedido.tsx'
import SeguirPedido from '@/ordering/SeguirPedido.tsx'
import type { PedidoPorLiga } from '@/ordering/seguimiento/PedidoPorLiga.ts'
import { pasosPorLiga, tituloPorLiga } from '@/ordering/seguimiento/textosPorLiga.ts'
import { ContextoCliente, type ValorCliente } from '@/site/cliente/useCustomer.ts'

// Vitest lifts this above the imports, so the pages loaded there already get "de-ana" as their
// session token.
vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: async () => 'de-ana' }))
// The clock must be fake before a page is rendered; a timer started on the real one would not be
// moved by pasar.
beforeEach(() => void vi.useFakeTimers())
// The page is unmounted while the clock is still fake, so none of its timers reaches the real
// clock or the next test.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Each call makes its own QueryClient, so nothing read by an earlier page is answered from the
 * cache. The casts let the contexts carry just the fields written here: a page that starts to read
 * another one finds undefined.
 */
function abrir(ruta: string, pagina: ReactNode, camino: string, isCustomer = true): void {
  const sesion = { user: { id: 'ana' }, loading: false, roleLoading: false } as ValorSesion
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ContextoSesion value={sesion}>
        <ContextoEmpresa value={{ company: null, branding: {} } as ValorEmpresa}>
          <ContextoCliente value={{ isCustomer } as ValorCliente}>
            <MemoryRouter initialEntries={[ruta]}>
              <Routes>
                <Route path={camino} element={pagina} />
              </Routes>
            </MemoryRouter>
          </ContextoCliente>
        </ContextoEmpresa>
      </ContextoSesion>
    </QueryClientProvider>,
  )
}

/**
 * The async form lets promises settle between timers, and act lets React draw the result; even 0
 * ms is enough for a first answer to show.
 */
const pasar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const texto = () => document.body.textContent ?? ''
/**
 * Undefined when no step is lit. Texts of neighbouring elements come without a space between them,
 * which is why the expected strings look glued together.
 */
const actual = () => document.querySelector('[aria-current="step"]')?.textContent

/** Answers one after another; the last one stands for all that follow. */
const enFila =
  (...respuestas: unknown[]) =>
  () => {
    // The queue belongs to this one enFila and is used up by its calls: with answers a and b,
    // three calls get a, b and b.
    const respuesta = respuestas.length > 1 ? respuestas.shift() : respuestas[0]
    // Thrown rather than returned, to stand for a request that never got an answer.
    if (respuesta instanceof Error) throw respuesta
    // A body can be read just once, and the same Response may be handed out again, so a copy goes
    // out.
    return respuesta instanceof Response ? respuesta.clone() : respuesta
  }

/**
 * The kind of error with which fetch rejects when the network fails.
 */
const SIN_RED = new TypeError('Failed to fetch')
const noEsta = Response.json({ error: 'Pedido no encontrado' }, { status: 400 })

/**
 * The delivery stands beside the order, not inside it, and cambios comes last so that it wins over
 * the defaults. created_at has no zone and is read as local time, so it shows 19:46 on every
 * machine, while promised_at is in UTC.
 */
const pedido = (cambios: object, delivery: object | null = null) => ({
  order: {
    id: 'p1',
    status: 'preparando',
    order_type: 'delivery',
    order_number: 'CE-7',
    promised_at: '2027-01-02T02:15:00Z',
    branch: { name: 'Centro', timezone: 'America/Cancun' },
    created_at: '2027-01-02T19:46:00',
    total: 250,
    discount_amount: 50,
    club_usado: 20,
    customer_address: null,
    order_items: [{ quantity: 2, product_name: 'Ramen', subtotal: 250 }],
    ...cambios,
  },
  delivery,
})

// Each wait of 12,050 ms brings the next answer of the queue, so the order of the answers and that
// of the expectations must change together.
test("a customer's order stays in sight through a bad moment, and appears after one", async () => {
  const pedidas = fingirBackend({
    'public-menu': enFila(
      SIN_RED,
      noEsta,
      pedido({}),
      SIN_RED,
      pedido({}, { status: 'en_route', tracking_token: 't' }),
      pedido({}, { status: 'delivered', tracking_token: 't' }),
    ),
  })
  abrir('/pedido/p1', <SeguimientoPedido />, '/pedido/:id')
  await pasar(0)
  expect(texto()).toContain('Seguimos buscando tu pedido')
  await pasar(12_050)
  expect(screen.getByRole('heading', { name: 'Pedido no encontrado' })).toBeDefined()
  await pasar(12_050)
  expect(actual()).toBe('En preparaciónEn curso…')
  // 02:15 UTC is 21:15 of the day before in Cancún, five hours behind, hence 9:15.
  expect(texto()).toMatch(/#CE-7 · A domicilio · 02 ene · 19:46Llega aprox\. a las 9:15/)
  // discount_amount includes club_usado: 50 − 20 = 30 is shown as Descuento, 20 as Saldo, and 250
  // − 50 = 200 is left as Total.
  expect(texto()).toContain('Descuento−$30.00Saldo−$20.00Total$200.00Pago al recibir.')
  await pasar(12_050)
  // The request failed here, yet the step from the answer before it stays lit.
  expect(actual()).toBe('En preparaciónEn curso…')
  await pasar(12_050)
  // The order itself still says "preparando", which is step 1; the driver on his way lifts it to
  // step 2.
  expect(actual()).toBe('En caminoEn curso…')
  expect(screen.getByRole('link', { name: /Tu pedido va en camino/ }).getAttribute('href')).toBe('/seguir/t')
  await pasar(12_050)
  expect(actual()).toBeUndefined()
  expect(screen.queryByRole('button', { name: 'Actualizar' })).toBeNull()
  // Six answers were used up, and another minute brings no seventh request: a delivered order is
  // no longer asked for.
  await pasar(60_050)
  expect(pedidas).toHaveLength(6)
})

// The order still reads "pendiente" and the delivery alone is cancelled, which is enough for the
// page to call it cancelled.
test('a cancelled order shows no steps, and nobody of the staff is asked for one', async () => {
  const pedidas = fingirBackend({
    'public-menu': enFila(pedido({ status: 'pendiente' }, { status: 'cancelled', tracking_token: null })),
  })
  abrir('/pedido/p1', <SeguimientoPedido />, '/pedido/:id')
  await pasar(30_050)
  expect(texto()).toContain('Pedido cancelado')
  expect(screen.queryByRole('list')).toBeNull()
  expect(screen.queryAllByRole('button')).toEqual([])
  // Without this the first page would stay in the document and its text would be found along with
  // that of the second.
  cleanup()
  abrir('/pedido/p1', <SeguimientoPedido />, '/pedido/:id', false)
  await pasar(30_050)
  expect(texto()).toContain('Pedido no encontrado')
  // The one request is the first page's: it stopped after the cancellation, and the visitor who is
  // no customer caused none.
  expect(pedidas).toHaveLength(1)
})

const deAna: PedidoPorLiga = {
  order_type: 'pickup',
  status: 'preparando',
  customer_name: 'Ana Ruiz',
  // An hour ahead of the restaurant's other branches.
  branch: { name: 'Centro', address: 'Juárez 5, Col. Roma, CDMX, 06000', timezone: 'America/Cancun' },
  promised_at: '2027-01-02T02:15:00Z',
  total: 100,
  items: [{ qty: 1, name: 'Ramen (Res)' }],
}

test('the page behind a link heals by itself and never forgets an order', async () => {
  fingirBackend({
    'order-status': enFila(
      Response.json({ error: 'No encontramos ese pedido' }, { status: 404 }),
      deAna,
      SIN_RED,
      { ...deAna, status: 'preparado', devuelto: 250 },
    ),
  })
  abrir('/p/abc', <EstadoPedido />, '/p/:token')
  await pasar(0)
  expect(screen.getByRole('alert').textContent).toBe('No encontramos ese pedido')
  // The first round gets a good answer and the second a lost connection; the title and the
  // promised hour must be the same in both.
  for (const dicho of ['Se actualiza solo', 'Sin conexión: puede haber cambiado']) {
    await pasar(6_050)
    expect(texto()).toContain(dicho)
    expect(screen.getByRole('status').textContent).toBe('Ana, tu pedido se está preparando')
    // The \s also accepts the no-break spaces that some versions of Intl put into "p. m.".
    expect(texto()).toMatch(/Listo para recoger aprox\. a las 9:15\sp\.\s?m\./)
  }
  await pasar(6_050)
  expect(screen.getByRole('status').textContent).toBe('Ana, tu pedido está listo para recoger')
  // From step 2 on, horaPrometida gives null, so the hour disappears once the food is ready.
  expect(texto()).not.toContain('aprox.')
  expect(texto()).toContain('Te devolvemos $250.00 a tu tarjeta.')
  // dondeSeRecoge keeps the first two parts of the address; "CDMX" and "06000" are dropped.
  expect(actual()).toContain('Pasa por él a Centro (Juárez 5, Col. Roma) 🏪')
})

test('a phone that wakes up asks at once', async () => {
  const pedidas = fingirBackend({ 'order-status': enFila(deAna, { ...deAna, status: 'preparado' }) })
  abrir('/p/abc', <EstadoPedido />, '/p/:token')
  await pasar(100)
  // The query library pauses its interval while the page counts as unfocused, so ten minutes pass
  // without a second request.
  focusManager.setFocused(false)
  await pasar(600_000)
  expect(pedidas).toHaveLength(1)
  // undefined gives the decision back to the document's own visibility, which wakes the query and
  // also leaves the shared focusManager clean for other tests.
  focusManager.setFocused(undefined)
  await pasar(100)
  expect(screen.getByRole('heading', { level: 1 }).textContent).toContain('listo para recoger')
})

// Each row holds the changes to deAna, the title and the label of the third step. The blank name
// checks that no stray comma is left before the title.
test.each<[Partial<PedidoPorLiga>, string, string]>([
  [{ status: 'pendiente', customer_name: ' ' }, 'Recibimos tu pedido', 'Listo para recoger'],
  [{ status: 'pagado' }, 'Ana, tu pedido fue recogido', 'Listo para recoger'],
  [{ status: 'cancelado' }, 'Pedido cancelado', 'Listo para recoger'],
  [{ order_type: 'delivery', status: 'preparado' }, 'Ana, tu pedido está listo', 'Listo'],
  [
    { order_type: 'delivery', delivery: { status: 'en_route', tracking_token: 't' } },
    'Ana, tu pedido va en camino',
    'En camino',
  ],
  [
    { order_type: 'delivery', delivery: { status: 'delivered', tracking_token: 't' } },
    'Ana, tu pedido fue entregado',
    'Listo',
  ],
])('an order with %j reads "%s"', (cambios, titulo, tercero) => {
  expect(tituloPorLiga({ ...deAna, ...cambios })).toBe(titulo)
  expect(pasosPorLiga({ ...deAna, ...cambios })[2]?.etiqueta).toBe(tercero)
})

test('the driver is followed by fresh places only, and by none once the food is there', async () => {
  // Pinned because the age of the driver's place is measured against this clock.
  vi.setSystemTime('2027-01-02T12:00:00Z')
  const enCamino = (updated_at: string) => ({
    status: 'en_route',
    address: 'Juárez 5',
    driver: { lat: 1, lng: 2, updated_at },
  })
  fingirBackend({
    'track-delivery': enFila(
      { status: 'assigned', address: 'Juárez 5', driver: null },
      enCamino('2027-01-02T11:59:50Z'),
      enCamino('2027-01-02T11:59:10Z'),
      Response.json({ error: 'x' }, { status: 500 }),
      { status: 'delivered', address: 'Juárez 5', driver: null },
      { status: 'cancelled', address: 'Juárez 5', driver: null },
    ),
  })
  abrir('/seguir/t', <SeguirPedido />, '/seguir/:token')
  await pasar(100)
  expect(screen.getByRole('status').textContent).toBe(
    'Preparando tu entregaEsperando ubicación del repartidor…',
  )
  expect(texto()).toContain('lo verás aquí')
  // At the first wait the place is about 15 seconds old and counts as fresh. At the second it is
  // about 60, over the limit of 45. At the third the request fails, and the title survives from
  // the last good answer.
  for (const renglon of ['Juárez 5', 'Actualizando ubicación…', 'No se pudo obtener la ubicación']) {
    await pasar(5_050)
    expect(screen.getByRole('status').textContent).toBe(`Tu pedido va en camino${renglon}`)
  }
  // Once a delivery has ended the address is shown even without a driver, where before the same
  // gap read as waiting for him.
  for (const titulo of ['Pedido entregado 🎉', 'Pedido cancelado']) {
    await pasar(5_050)
    expect(screen.getByRole('status').textContent).toBe(`${titulo}Juárez 5`)
    expect(texto()).not.toContain('lo verás aquí')
  }
})
