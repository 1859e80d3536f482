// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import {
  CLAVE_SESION,
  fingirBackend,
  fingirRed,
  guardarSesion,
  sesionDe,
} from '@/core/pruebas/backendFingido.ts'

const HORA = 3_600_000
/**
 * Undefined when a request carries no authorization header.
 */
const tokenDe = (cabeceras: Headers) => cabeceras.get('authorization')?.replace('Bearer ', '')
const vencida = () => Response.json({ code: 'PGRST303', message: 'JWT expired' }, { status: 401 })
/**
 * Reads the storage itself and not through the client; a missing entry is parsed from 'null' and
 * comes out as null.
 */
const guardada = () => JSON.parse(localStorage.getItem(CLAVE_SESION) ?? 'null')

let clienteBackend: typeof import('@/core/backend/clienteBackend.ts')['clienteBackend']

beforeEach(async () => {
  // The clock is set before the client is imported, so every expiry and wait below is counted from
  // one fixed moment.
  vi.useFakeTimers({ now: new Date('2027-01-01T20:00:00Z') })
  fingirBackend({ health: () => ({}) })
  fingirRed(true)
  // Drops the state that modules keep between tests, such as the running renewal and the pause
  // after a failed one in `renovarSesion`. The import of the client has to come after it.
  vi.resetModules()
  // Each page makes its client anew, which the library warns of.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  clienteBackend = (await import('@/core/backend/clienteBackend.ts')).clienteBackend
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  localStorage.clear()
})

test('with a session that ran out, a request without network fails as such and never goes out as a stranger’s', async () => {
  guardarSesion(sesionDe('ana', -60))
  // Without a `token` handler the renewal yields no session, so `tokenDeSesion` throws its "Failed
  // to fetch" error instead of letting the call go out with the public key.
  const pedidas = fingirBackend({ crear_pedido_local: () => ({}) })
  const { error, status } = await clienteBackend.rpc('crear_pedido_local' as never)
  expect(esErrorDeRed(error, status)).toBe(true)
  expect(pedidas).toContain('token')
  expect(pedidas).not.toContain('crear_pedido_local')
})

test('one renewal serves all who wait for it, and is counted from its arrival', async () => {
  guardarSesion(sesionDe('ana', -60))
  const tokens: unknown[] = []
  // A backend whose clock is two hours behind.
  const nueva = { ...sesionDe('ana'), access_token: 'nuevo', expires_at: Date.now() / 1000 - 3_600 }
  const pedidas = fingirBackend({
    token: () => nueva,
    // `push` returns the new length, which is truthy, so the answer is always the empty list.
    products: ({ cabeceras }) => tokens.push(tokenDe(cabeceras)) && [],
  })
  const leer = () => clienteBackend.from('products').select('id')
  // All three find the token ended and wait for the same promise in `enCurso`.
  await Promise.all([leer(), leer(), leer()])
  // Of an hour's life 180 seconds are left, more than the last thirtieth of 120, so the next read
  // renews nothing. Had the backend's `expires_at` been kept, the token would count as ended from
  // the start.
  await vi.advanceTimersByTimeAsync(HORA - 180_000)
  await leer()
  expect(tokens).toEqual(['nuevo', 'nuevo', 'nuevo', 'nuevo'])
  expect(pedidas.filter((nombre) => nombre === 'token')).toHaveLength(1)

  // Near its end it is renewed, and nobody waits for that.
  await vi.advanceTimersByTimeAsync(90_000)
  // Now 90 seconds are left, under the 120: the read goes out with the token at hand while the
  // renewal runs beside it.
  await leer()
  expect(pedidas.filter((nombre) => nombre === 'token')).toHaveLength(2)
})

test('a token that the backend takes for old is replaced, and the work done once', async () => {
  // By the device's clock this session is still good, so only the backend's 401 can set off the
  // renewal.
  guardarSesion(sesionDe('ana'))
  const hechos: unknown[] = []
  const pedidas = fingirBackend({
    token: () => ({ ...sesionDe('ana'), access_token: 'nuevo' }),
    // Only an insert with the new token is counted, so two entries in `hechos` mean that each
    // order was stored once, after its refusal.
    orders: ({ cabeceras }) => (tokenDe(cabeceras) === 'nuevo' ? hechos.push('pedido') && [] : vencida()),
    categories: vencida,
  })
  const pedido = { branch_id: 's1', order_type: 'delivery' } as never
  const [primero, segundo] = await Promise.all([
    clienteBackend.from('orders').insert(pedido),
    clienteBackend.from('orders').insert(pedido),
  ])
  expect([primero.error, segundo.error, hechos.length]).toEqual([null, null, 2])

  // What is refused for another reason is not asked for ever.
  for (let i = 0; i < 5; i++) await clienteBackend.from('categories').select('id')
  // Still the one renewal made for the orders: five refusals of `categories` have added none.
  expect(pedidas.filter((nombre) => nombre === 'token')).toHaveLength(1)
})

// The last column says whether the session survives. Only the `code` in the body decides: 429 and
// 500 carry none from `FIN_DE_SESION`, and the HTML page fails to parse as JSON, so all three
// count as no answer.
test.each([
  ['a busy backend', () => Response.json({ code: 'over_request_rate_limit' }, { status: 429 }), true],
  ['a failing backend', () => Response.json({ code: 'unexpected_failure' }, { status: 500 }), true],
  ['a hotel’s sign-in page', () => new Response('<html>'), true],
  [
    'a backend that knows the session no more',
    () => Response.json({ code: 'refresh_token_not_found' }, { status: 400 }),
    false,
  ],
])('%s at a renewal: the session stays: %s', async (_caso, token, queda) => {
  const eventos: string[] = []
  const { data } = clienteBackend.auth.onAuthStateChange((evento) => void eventos.push(evento))
  guardarSesion(sesionDe('ana', -60))
  // `products` is reached only in the last case: the session is over, the old token is sent all
  // the same, and "expired" comes back, which is no network error.
  fingirBackend({ health: () => ({}), token, products: vencida })
  const { error, status } = await clienteBackend.from('products').select('id')
  data.subscription.unsubscribe()
  expect(esErrorDeRed(error, status)).toBe(queda)
  expect(guardada() !== null).toBe(queda)
  expect(eventos.includes('SIGNED_OUT')).toBe(!queda)
})

test('who signs in during a renewal keeps the own session, and gets nobody else’s work', async () => {
  guardarSesion(sesionDe('ana', -60))
  // The clients of earlier tests hear of the session too, as other tabs would.
  const renovaciones: ((sesion: unknown) => void)[] = []
  const tokens: unknown[] = []
  fingirBackend({
    // Each renewal hangs until the test answers it, which leaves time for another sign-in.
    token: () => new Promise((listo) => renovaciones.push(listo)),
    orders: ({ cabeceras }) => tokens.push(tokenDe(cabeceras)) && vencida(),
  })
  // A query of the library is sent only once `then` is called on it.
  const deAna = clienteBackend.from('orders').select('id').then()
  // Lets the pending steps run, so that Ana's renewal is on its way before Beto's session is
  // stored.
  await vi.advanceTimersByTimeAsync(0)
  const beto = sesionDe('beto')
  guardarSesion(beto)
  // `renovar` reads the storage again, finds another refresh token and another user, and drops
  // Ana's fresh session instead of storing it over Beto's.
  for (const contestar of renovaciones) contestar(sesionDe('ana'))
  await deAna
  expect(guardada().user.id).toBe('beto')
  expect(tokens).not.toContain(beto.access_token)
})

test('what a dead line has swallowed fails once the backend is found lost, and nothing more is sent into it', async () => {
  // There is no `health` handler here, and `products` never settles, so the read can end only by
  // being given up.
  const pedidas = fingirBackend({ products: () => new Promise(() => {}) })
  const leer = () => clienteBackend.from('products').select('id')
  const lectura = leer().then()
  await vi.advanceTimersByTimeAsync(4_000)
  const { error, status } = await lectura
  expect(esErrorDeRed(error, status)).toBe(true)
  await leer()
  // The second read failed without reaching the backend; otherwise there would be two.
  expect(pedidas.filter((nombre) => nombre === 'products')).toHaveLength(1)

  // Once `health` answers again, the same client reads without being made anew.
  fingirBackend({ health: () => ({}), products: () => [{ id: 'p1' }] })
  expect((await leer()).data).toEqual([{ id: 'p1' }])
})

test('a full storage does not cost the session', async () => {
  fingirBackend({ token: () => sesionDe('ana'), products: () => [] })
  // The methods of `localStorage` live on the prototype, so the spy goes there; `afterEach` takes
  // it off.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await clienteBackend.auth.signInWithPassword({ email: 'ana@demo.test', password: 'secreta' })
  expect((await clienteBackend.auth.getSession()).data.session?.user.id).toBe('ana')
  await clienteBackend.auth.signOut({ scope: 'local' })
  // What was kept in spite of the failed writes must also be gone after signing out.
  expect((await clienteBackend.auth.getSession()).data.session).toBeNull()
})
