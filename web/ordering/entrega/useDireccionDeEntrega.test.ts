// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { useDireccionDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'
import type { DireccionGuardada } from '@/site/cliente/Cliente.ts'

const borrador = {
  tipo: 'delivery',
  pago: null,
  nombre: '',
  telefono: '',
  notas: '',
  direccionGuardada: null,
  direccion: '',
  referencias: '',
  marca: null,
} as const
const guardada = (id: string, mas = {}): DireccionGuardada => ({
  id,
  address: `Calle ${id}`,
  cross_streets: null,
  notes: 'azul',
  is_default: false,
  latitude: 1,
  longitude: 2,
  ...mas,
})
type Borrador = Parameters<typeof useDireccionDeEntrega>[0]
const abrir = (inicial: Partial<Borrador>, guardadas: readonly DireccionGuardada[] = []) =>
  renderHook(
    ([cambios, direcciones]: [Partial<Borrador>, readonly DireccionGuardada[]]) => {
      const [dicho, setDicho] = useState<Partial<Borrador>>({})
      return useDireccionDeEntrega({ ...borrador, ...cambios, ...dicho }, direcciones, setDicho)
    },
    { initialProps: [inicial, guardadas] },
  )

test('an order goes to the usual address, but never in place of one that is being typed', () => {
  const { result, rerender } = abrir({})
  const suyas = [guardada('a'), guardada('b', { is_default: true, cross_streets: 'Olmo y Fresno' })]
  rerender([{}, suyas])
  expect(result.current).toMatchObject({ texto: 'Calle b', referencias: 'Olmo y Fresno, azul' })
  rerender([{ direccionGuardada: 'a' }, suyas])
  expect(result.current).toMatchObject({ texto: 'Calle a', punto: { lat: 1, lng: 2 } })
  rerender([{ direccion: ' Calle nueva 5 ' }, suyas])
  expect(result.current).toMatchObject({ guardada: null, texto: 'Calle nueva 5', punto: null })
})

test('a place counts for the address that it was found for, and is asked for once', async () => {
  const pedidas = fingirBackend({
    'public-menu': ({ cuerpo }) => {
      const { address } = cuerpo as { readonly address: string }
      return address === 'Calle 5' ? { encontrada: true, lat: 3, lng: 4 } : { encontrada: false }
    },
  })
  const { result, rerender } = abrir({ direccion: 'Cal' })
  await act(() => result.current.ubicar())
  expect(pedidas).toHaveLength(0)
  rerender([{ direccion: 'Calle 5' }, []])
  await act(() => Promise.all([result.current.ubicar(), result.current.ubicar()]))
  expect(pedidas).toHaveLength(1)
  expect(result.current).toMatchObject({ punto: { lat: 3, lng: 4 }, fallida: false, ubicando: false })

  rerender([{ direccion: 'Calle 55' }, []])
  expect(result.current.punto).toBeNull()
  await act(() => result.current.ubicar())
  expect(result.current.fallida).toBe(true)
  act(() => result.current.marcar({ lat: 5, lng: 6, aproximado: true }))
  expect(result.current).toMatchObject({ punto: { lat: 5, aproximado: true }, marcada: true, fallida: false })
  rerender([{ direccion: 'Calle 5' }, []])
  expect(result.current).toMatchObject({ punto: { lat: 3 }, marcada: false, fallida: false })
  rerender([{ direccion: 'Calle 5', tipo: 'pickup' }, []])
  expect(result.current.punto).toBeNull()
})

test('an address that could not be looked up is not called unknown', async () => {
  fingirBackend({
    'public-menu': () =>
      Response.json({ error: 'Demasiadas búsquedas. Espera unos minutos.' }, { status: 429 }),
  })
  const { result } = abrir({ direccion: 'Calle 5' })
  await act(() => result.current.ubicar())
  expect(result.current).toMatchObject({
    fallida: true,
    problema: 'Demasiadas búsquedas. Espera unos minutos.',
  })
})
