import { expect, test } from 'vitest'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { ordenarClientes } from '@/ordering/clientes/ordenarClientes.ts'
import { SEGMENTOS_CLIENTE, segmentoCliente } from '@/ordering/clientes/segmentosCliente.ts'
import { telefonosParaPromos } from '@/ordering/clientes/telefonosParaPromos.ts'
import { ponerAlDia } from '@/ordering/clientes/useLibroDeClientes.ts'
import { buscarClientes, paginasVisibles } from '@/ordering/clientes/vistaDelLibro.ts'

const AHORA = Date.parse('2027-03-01T12:00:00Z')
const DIA_MS = 86_400_000

function cliente(datos: Partial<Cliente> = {}, pedidos = 0, hace: number | null = null): Cliente {
  return {
    id: datos.phone ?? 'c',
    name: 'Ana',
    phone: '5512345678',
    email: null,
    notes: null,
    user_id: null,
    source: 'caja',
    acepta_promos: null,
    created_at: '2027-01-01T00:00:00+00:00',
    addresses: [],
    stats: {
      totalOrders: pedidos,
      totalSpent: 0,
      lastOrderDate: hace === null ? null : new Date(AHORA - hace * DIA_MS).toISOString(),
    },
    ...datos,
  }
}

test.each([
  [0, null, ['todos', 'nunca']],
  [1, 14, ['todos', 'uno']],
  [1, 14.99, ['todos', 'uno']],
  [1, 15, ['todos', 'uno', 'd15_45']],
  [2, 45.5, ['todos', 'd15_45']],
  [2, 46, ['todos', 'd46_90']],
  [2, 90.9, ['todos', 'd46_90']],
  [2, 91, ['todos', 'd90']],
])('%s orders, the last %s days ago: %j', (pedidos, hace, segmentos) => {
  const uno = cliente({}, pedidos, hace)
  const suyos = SEGMENTOS_CLIENTE.filter(({ id }) => segmentoCliente(uno, id, AHORA)).map(({ id }) => id)
  expect(suyos).toEqual(segmentos)
})

test('numbers are copied once each, whole, and not of those who refused', () => {
  const telefonos = ['55 1234-5678', '(55) 12345678', '525512345679', '12345678'].map((phone) =>
    cliente({ phone }),
  )
  // Under another record, too, which the list in view may not have.
  const negado = cliente({ phone: '55 0000 0000', acepta_promos: false })
  telefonos.push(cliente({ phone: '5500000000' }), cliente({ phone: '5500000001' }))
  expect(telefonosParaPromos(telefonos, [...telefonos, negado])).toEqual([
    '5512345678',
    '5512345679',
    '5500000001',
  ])
})

test('a search finds part of a name in any case, and a number as it was typed', () => {
  const libro = [cliente({ name: 'Mariana Ríos' }), cliente({ name: 'Eva', phone: '5599' })]
  const hallados = (texto: string) => buscarClientes(libro, texto).map(({ name }) => name)
  expect(hallados('ANA')).toEqual(['Mariana Ríos'])
  expect(hallados('599')).toEqual(['Eva'])
  expect(hallados('5 5')).toEqual([])
})

test('names are sorted as in Spanish, and equals stay as they came', () => {
  const libro = ['Zoe', 'Óscar', 'Nadia', 'Ñoño', 'Ana'].map((name) => cliente({ name, id: name }))
  const nombres = (orden: Parameters<typeof ordenarClientes>[1]) =>
    ordenarClientes(libro, orden).map(({ name }) => name)
  expect(nombres('alphabetical')).toEqual(['Ana', 'Nadia', 'Ñoño', 'Óscar', 'Zoe'])
  expect(nombres('recent')).toEqual(['Zoe', 'Óscar', 'Nadia', 'Ñoño', 'Ana'])
})

test.each([
  [3, 3, [1, 2, 3]],
  [4, 7, [1, null, 3, 4, 5, null, 7]],
  [1, 7, [1, 2, null, 7]],
  [3, 7, [1, 2, 3, 4, null, 7]],
])('page %s of %s offers %j', (pagina, cuantas, visibles) => {
  expect(paginasVisibles(pagina, cuantas)).toEqual(visibles)
})

test('what was read anew takes its place in the book, and who was not found leaves it', () => {
  const libro = ['a', 'b', 'c'].map((id) => cliente({ id }))
  const nuevo = ponerAlDia(libro, ['b', 'c', 'd'], [cliente({ id: 'b', name: 'Eva' }), cliente({ id: 'd' })])
  expect(nuevo.map(({ id, name }) => `${id} ${name}`)).toEqual(['a Ana', 'b Eva', 'd Ana'])
})
