// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { domicilioEscrito, NADA_ESCRITO } from '@/pos/domicilio/ClienteDomicilio.ts'
import { buscarCliente, guardarDireccion } from '@/pos/domicilio/clientesGuardados.ts'

test('a delivery taken down by hand needs a name and an address, and keeps what is no phone number', () => {
  const escrito = { ...NADA_ESCRITO, nombre: ' Ana ', direccion: ' Calle 5 ' }
  expect(domicilioEscrito({ ...escrito, telefono: '+52 (998) 123-4567', calles: ' ' })).toEqual({
    customerId: '',
    customerName: 'Ana',
    customerPhone: '9981234567',
    addressId: '',
    address: 'Calle 5',
    crossStreets: null,
    addressNotes: null,
  })
  expect(domicilioEscrito({ ...escrito, telefono: ' el de siempre ' })?.customerPhone).toBe('el de siempre')
  expect(domicilioEscrito({ ...escrito, direccion: ' ' })).toBeNull()
  expect(domicilioEscrito({ ...escrito, nombre: ' ' })).toBeNull()
})

test('an address whose answer was lost is not stored again, and only the first one is the main one', async () => {
  const guardadas: object[] = []
  fingirBackend({
    health: () => ({}),
    customer_addresses: ({ metodo, cuerpo }) => {
      if (metodo === 'GET') return guardadas
      guardadas.push(cuerpo as object)
      if (guardadas.length === 1) throw new TypeError('Failed to fetch')
      return cuerpo
    },
  })
  const guardar = (direccion: string) => guardarDireccion('ana', { ...NADA_ESCRITO, direccion })
  await expect(guardar('Calle 5')).rejects.toThrow()
  expect(await guardar(' Calle 5 ')).toMatchObject({ address: 'Calle 5', is_default: true })
  expect(await guardar('Calle 6')).toMatchObject({ address: 'Calle 6', is_default: false })
  expect(guardadas).toHaveLength(2)
})

test('a number that nobody has proven leads to no account', async () => {
  const filtros: (string | null)[] = []
  fingirBackend({
    customers: ({ url }) => {
      filtros.push(url.searchParams.get('or'))
      return []
    },
  })
  await buscarCliente('9981234567')
  expect(filtros).toEqual(['(user_id.is.null,telefono_verificado.is.true)'])
})
