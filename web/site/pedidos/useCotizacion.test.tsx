// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useCotizacion } from '@/site/pedidos/useCotizacion.ts'

// Any token seen in the requests below must come from here, so its absence shows that the hook did
// not ask for the session.
vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: async () => 'de-ana' }))

test('asks once for one place, tells it only for what is brought, and who asks only with a coupon', async () => {
  const preguntas: { token: string | null; cupon: string | null; lat: number | null }[] = []
  // Stands in for the network and notes only what the test is about: the customer's header, the
  // coupon and the latitude.
  vi.stubGlobal('fetch', async (_url: string, { headers, body }: RequestInit) => {
    const { cupon, lat } = JSON.parse(String(body))
    preguntas.push({ token: new Headers(headers).get('x-cliente-token'), cupon, lat })
    return Response.json({ ok: true })
  })
  const datos = new QueryClient()
  type Pregunta = Parameters<typeof useCotizacion>
  // Begins with no lines, which keeps the query disabled, so the first request noted is the one
  // for the tacos.
  const { rerender, result } = renderHook((pregunta: Pregunta) => useCotizacion(...pregunta), {
    initialProps: [[], 'delivery', null, {}] as Pregunta,
    wrapper: ({ children }) => <QueryClientProvider client={datos}>{children}</QueryClientProvider>,
  })
  const tacos = [{ id: 'taco', quantity: 2 }]
  const punto = { lat: 19.4326077, lng: -99.133208 }
  const preguntar = async (...pregunta: Pregunta) => {
    rerender(pregunta)
    await waitFor(() => expect(result.current.isFetching).toBe(false))
  }
  await preguntar(tacos, 'delivery', null, { punto, usuario: 'ana' })
  // Both latitudes round to 19.43261 at five decimals, so the query key is the same and the fresh
  // answer is used again without a request.
  await preguntar(tacos, 'delivery', null, { punto: { ...punto, lat: 19.4326081 }, usuario: 'ana' })
  // A coupon and a user together bring the token along. The place is still given, but a pickup
  // sends null for it.
  await preguntar(tacos, 'pickup', null, { punto, usuario: 'ana', cupon: 'VERANO' })
  await preguntar(tacos, 'pickup', null, { cupon: 'VERANO' })
  // Four calls, three requests: the second call is missing because of the rounding.
  expect(preguntas).toEqual([
    { token: null, cupon: null, lat: 19.4326077 },
    { token: 'de-ana', cupon: 'VERANO', lat: null },
    { token: null, cupon: 'VERANO', lat: null },
  ])
  vi.unstubAllGlobals()
})

test('keeps no price of another way to get the order, and asks again after a bad moment', async () => {
  // The fake clock still moves with real time, so that `waitFor` can poll, and can also be pushed
  // ahead by hand.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // Requests wait here in the order in which they were made, and `responder` answers the oldest.
  const contestar: ((respuesta: Response) => void)[] = []
  vi.stubGlobal('fetch', () => new Promise((listo) => contestar.push(listo)))
  // Makes the query's own single retry come almost at once.
  const datos = new QueryClient({ defaultOptions: { queries: { retryDelay: 1 } } })
  type Pregunta = Parameters<typeof useCotizacion>
  const { rerender, result } = renderHook((pregunta: Pregunta) => useCotizacion(...pregunta), {
    initialProps: [[{ id: 'taco', quantity: 1 }], 'pickup', 'centro'] as Pregunta,
    wrapper: ({ children }) => <QueryClientProvider client={datos}>{children}</QueryClientProvider>,
  })
  const responder = async (respuesta: Response) => {
    await waitFor(() => expect(contestar.length).toBeGreaterThan(0))
    contestar.shift()?.(respuesta)
  }
  await responder(Response.json({ ok: true, total_a_pagar: 25 }))
  await waitFor(() => expect(result.current.data?.total_a_pagar).toBe(25))
  // Same way and same branch: the 25 stays as a placeholder while two tacos are being priced.
  rerender([[{ id: 'taco', quantity: 2 }], 'pickup', 'centro'])
  expect(result.current.data?.total_a_pagar).toBe(25)
  rerender([[{ id: 'taco', quantity: 2 }], 'delivery', 'centro'])
  expect(result.current.data).toBeUndefined()
  // Answers the request for two tacos to pick up, still first in the queue although the hook has
  // moved on to delivery.
  await responder(Response.json({}))
  // The first attempt for the delivery and its one retry; the error shows only after both have
  // failed.
  for (const _vez of [1, 2]) await responder(new Response('', { status: 502 }))
  await waitFor(() => expect(result.current.error).toBeTruthy())
  // Lets the wait of `useReintento` pass, after which a further request is there to be answered.
  await vi.advanceTimersByTimeAsync(5_000)
  await responder(Response.json({ ok: true, total_a_pagar: 90 }))
  await waitFor(() => expect(result.current).toMatchObject({ error: null, data: { total_a_pagar: 90 } }))
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
