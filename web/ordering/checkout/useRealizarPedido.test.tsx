// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { usePedidoSinRespuesta } from '@/ordering/checkout/usePedidoSinRespuesta.ts'
import { useRealizarPedido } from '@/ordering/checkout/useRealizarPedido.ts'
import { CartProvider } from '@/site/CartProvider.tsx'
import { useCart } from '@/site/carrito/useCart.ts'
import { SIN_DATOS } from '@/site/cliente/Cliente.ts'
import { ContextoCliente } from '@/site/cliente/useCustomer.ts'

/**
 * Neither callback matters to what the test checks, so both do nothing.
 */
const AL_PEDIR = { alFaltarAlgo: () => {}, alNoOir: () => {} }

/**
 * Each renderHook with this wrapper mounts its own QueryClient and CartProvider, so the two hooks
 * in the test share no query cache and no cart state through React.
 */
function Pagina({ children }: { readonly children: ReactNode }) {
  return (
    <QueryClientProvider client={new QueryClient()}>
      <ContextoEmpresa value={{ company: null, branding: {}, contact: {} } as ValorEmpresa}>
        <ContextoCliente value={{ ...SIN_DATOS, refresh: async () => {} } as never}>
          <CartProvider>
            <MemoryRouter>{children}</MemoryRouter>
          </CartProvider>
        </ContextoCliente>
      </ContextoEmpresa>
    </QueryClientProvider>
  )
}

test('a second taco, added before the first is known to have arrived, stays in the cart whoever learns of it', async () => {
  const preguntas: ((llego: object) => void)[] = []
  // While this is false an order fails as if there were no network.
  let seOye = false
  fingirBackend({
    'public-menu': ({ url, cuerpo }) => {
      // The question stays open until the test calls the stored function, which lets it decide
      // when and in which order the answers come.
      if (url.searchParams.get('action') === 'pedido_que_llego')
        return new Promise((contestar) => preguntas.push(contestar))
      if (!seOye) throw new TypeError('Failed to fetch')
      const { items } = cuerpo as { items: readonly { quantity: number }[] }
      // Only a body with a single taco is taken as order "uno". The grown cart, with quantity 2,
      // is refused with the code ya_levantado.
      return items[0]?.quantity === 1
        ? { order_id: 'uno', public_token: 'token' }
        : Response.json({ error: 'Ya llegó', code: 'ya_levantado' }, { status: 400 })
    },
  })
  const usar = () => {
    const { items, add } = useCart()
    // Holds just the fields that the hook reads for a guest who picks up and pays at the branch;
    // the cast hides the rest.
    const formulario = {
      items,
      invitado: true,
      borrador: { tipo: 'pickup', nombre: 'Ana', telefono: '5512345678', notas: '' },
      entrega: {},
      horario: { open: true },
      pago: { elegido: 'sucursal' },
      sucursales: {},
      totales: {},
      mostrarErrores: () => {},
      validar: () => ({}),
    } as unknown as FormularioCheckout
    return { items, add, ...useRealizarPedido(formulario, AL_PEDIR) }
  }
  const { result } = renderHook(usar, { wrapper: Pagina })
  const agregar = () => act(() => result.current.add({ id: 'taco', name: 'Taco', price: 20 } as never))
  // Reads result.current at the moment of the call, so that each try sends the cart of the latest
  // render and not an older one.
  const pedir = () => result.current.realizarPedido({ punto: null, total: 20 })
  agregar()
  // The network failure is caught inside realizarPedido, so this promise resolves and the test
  // goes on with an order nobody has answered.
  await act(pedir)
  seOye = true
  agregar()
  renderHook(() => usePedidoSinRespuesta(), { wrapper: Pagina })
  await waitFor(() => expect(preguntas).toHaveLength(1))
  // Not awaited yet: the test waits for a second question first, and answers both only afterwards.
  const pedido = pedir()
  await waitFor(() => expect(preguntas).toHaveLength(2))
  for (const contestar of preguntas)
    await act(async () => contestar({ order_id: 'uno', public_token: 'token' }))
  await act(() => pedido)
  expect(result.current.realizado).toMatchObject({ order_id: 'uno', faltan: true })
  // Two tacos in the cart less the one in the order leave one. An emptied cart would lose the
  // second, and an untouched one would order the first again.
  expect(result.current.items).toMatchObject([{ id: 'taco', quantity: 1 }])
})
