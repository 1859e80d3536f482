// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import { guardarCupon } from '@/core/sitio/cupon.ts'
import { useFormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { ContextoCarrito, type ValorCarrito } from '@/site/carrito/useCart.ts'
import { SIN_DATOS } from '@/site/cliente/Cliente.ts'
import { ContextoCliente } from '@/site/cliente/useCustomer.ts'

vi.mock('@/ordering/entrega/leerSucursalesDelPedido.ts', () => ({
  leerSucursalesDelPedido: async () => [],
  leerSucursalesSinConexion: async () => [],
}))

test.each([
  ['5512345678', true],
  [null, false],
])(
  'whoever works elsewhere, with the number %s here, reads the price that he will pay: as a customer %s',
  async (phone, conCuenta) => {
    fijarEmpresaActual({ id: 'esta' } as Empresa)
    const sesion = sesionDe('xavi')
    guardarSesion(sesion)
    guardarCupon('BRAVO10')
    const cotizadas: boolean[] = []
    fingirBackend({
      'public-menu': ({ url, cabeceras }) => {
        if (url.searchParams.get('action') === 'cotizar') cotizadas.push(cabeceras.has('x-cliente-token'))
        return {}
      },
    })
    const persona = { user: sesion.user, companyId: 'otra', loading: false, roleLoading: false }
    const cliente = { ...SIN_DATOS, customer: { phone }, isCustomer: true, loading: false, error: false }
    const lineas = [{ lineId: 'l', id: 'taco', name: 'Taco', price: 20, quantity: 1, image_url: null }]
    const datos = new QueryClient()
    const { result } = renderHook(useFormularioCheckout, {
      wrapper: ({ children }: { readonly children: ReactNode }) => (
        <QueryClientProvider client={datos}>
          <ContextoSesion value={persona as ValorSesion}>
            <ContextoCliente value={cliente as never}>
              <ContextoCarrito value={{ items: lineas, subtotal: 20 } as unknown as ValorCarrito}>
                {children}
              </ContextoCarrito>
            </ContextoCliente>
          </ContextoSesion>
        </QueryClientProvider>
      ),
    })
    await waitFor(() => expect(cotizadas).toEqual([conCuenta]))
    expect(result.current.invitado).toBe(!conCuenta)
  },
)
