// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { CLAVE_SESION, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import { useBorrador } from '@/ordering/checkout/useBorrador.ts'

const Sesion = ({ children }: { readonly children: ReactNode }) => (
  <ContextoSesion value={{ user: leerSesionGuardada()?.user ?? null } as ValorSesion}>
    {children}
  </ContextoSesion>
)

test('the next person on a device does not read the last one’s address; she has it again herself', () => {
  const entrar = (quien: string | null) =>
    quien ? guardarSesion(sesionDe(quien)) : localStorage.removeItem(CLAVE_SESION)
  entrar('ana')
  const { result, rerender } = renderHook(useBorrador, { wrapper: Sesion })
  act(() => result.current[1]({ direccion: 'Calle 5' }))
  const leida = () => {
    rerender()
    const otraPagina = renderHook(useBorrador, { wrapper: Sesion })
    return [result.current[0].direccion, otraPagina.result.current[0].direccion]
  }
  expect(leida()).toEqual(['Calle 5', 'Calle 5'])
  for (const [persona, direccion] of [
    [null, ''],
    ['beto', ''],
    ['ana', 'Calle 5'],
  ] as const) {
    entrar(persona)
    expect(leida()).toEqual([direccion, direccion])
  }
})
