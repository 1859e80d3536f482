import { describe, expect, test } from 'vitest'
import { armarComandas } from '@/kitchen/comandas/armarComandas.ts'
import type { ComandaPantalla, PedidoCocina } from '@/kitchen/comandas/ComandaPantalla.ts'
import {
  type Lectura,
  type Memoria,
  pedidosPerdidos,
  revisarTablero,
  SIN_MEMORIA,
} from '@/kitchen/comandas/revisarTablero.ts'
import { filtrarPorArea, type ProductoCocina, vaAlArea } from '@/kitchen/comandas/vaAlArea.ts'
import { areaQueFiltra, leerEstacion } from '@/kitchen/estacion/Estacion.ts'

const hora = (minuto: number) => new Date(Date.UTC(2027, 0, 1, 20, minuto)).toISOString()

/** Dishes as `<id>:<quantity>` in their rounds. */
function pedido(id: string, rondas: Record<string, string>, mas: Partial<PedidoCocina> = {}): PedidoCocina {
  const order_items = Object.entries(rondas).flatMap(([ronda, platillos], minuto) =>
    platillos.split(' ').map((texto) => {
      const [platillo = '', cantidad = '1'] = texto.split(':')
      return {
        id: platillo,
        product_id: `p-${platillo}`,
        product_name: platillo,
        quantity: Number(cantidad),
        notes: null,
        batch_id: ronda === 'sin' ? null : ronda,
        created_at: hora(minuto),
      }
    }),
  )
  return {
    id,
    status: 'preparando',
    order_type: 'dine_in',
    source: 'local',
    is_takeaway: false,
    is_call_center: false,
    table_id: 'mesa',
    order_number: '1',
    customer_id: null,
    customer_name: null,
    notes: null,
    total: 100,
    created_at: hora(0),
    paid_at: null,
    paid_online: false,
    restaurant_tables: { table_number: 4 },
    order_items,
    ...mas,
  }
}

describe('orders become rounds', () => {
  test('by what was sent together, numbered at the table with those that are paid', () => {
    const comandas = armarComandas(
      [
        pedido('pagado', { a: 'x' }, { status: 'pagado' }),
        pedido('abierto', { b: 'y z', sin: 'v w' }, { notes: 'Sin sal — Pedido por Agente Bot (WhatsApp)' }),
        pedido('llevar', { c: 'u' }, { is_takeaway: true }),
      ],
      new Set(),
    )
    expect(comandas.map(({ id, ronda, items }) => [id, ronda, items.length])).toEqual([
      ['a', 1, 1],
      ['b', 2, 2],
      ['legacy-abierto', 3, 2],
      ['c', undefined, 1],
    ])
    expect(comandas[1]).toMatchObject({ indicaciones: 'Sin sal', table_number: 4, pagada: false })
  })

  test('an allergy is the guests’, whichever of their orders it was noted on, and not that of the next ones', () => {
    const paid_at = hora(1)
    const notes = 'ALERGIA A CACAHUATE'
    const comandas = armarComandas(
      [
        pedido('antes', { a: 'x' }, { status: 'pagado', paid_at, notes: 'Sin gluten' }),
        pedido('ceviche', { b: 'x' }, { notes }),
        pedido('flan', { c: 'x' }, { notes: 'Con vela' }),
        pedido('mole', { d: 'x' }),
        pedido('llevar', { e: 'x' }, { is_takeaway: true }),
      ],
      null,
    )
    const suyas = `${notes} · Con vela`
    expect(comandas.map(({ indicaciones }) => indicaciones)).toEqual(['Sin gluten', suyas, suyas, suyas, ''])
  })

  test.each([
    ['web', 700, null, false, null],
    ['web', 700.01, null, false, 'cliente_nuevo'],
    ['web', 900, 'nuevo', false, 'cliente_nuevo'],
    ['web', 900, 'nuevo', true, null],
    ['web', 900, 'fiel', false, 'cliente_verificado'],
    ['local', 900, 'nuevo', false, null],
  ] as const)(
    'an order from %s for %d by %s, paid online: %s, shows %s',
    (source, total, customer_id, paid_online, placa) => {
      const suyo = pedido('p', { a: 'x' }, { source, total, customer_id, paid_online })
      expect(armarComandas([suyo], new Set(['fiel']))[0]?.placa).toBe(placa)
      expect(armarComandas([suyo], null)[0]?.placa).toBeNull()
    },
  )
})

describe('an area', () => {
  const activas = new Set(['parrilla', 'barra'])
  const producto: ProductoCocina = {
    id: 'p',
    category_id: 'c',
    work_area_id: null,
    areas_extra: null,
    no_va_a_cocina: false,
  }
  test.each([
    ['its own', { work_area_id: 'parrilla' }, true],
    ['one that it makes along with another', { work_area_id: 'barra', areas_extra: ['parrilla'] }, true],
    ["another area's", { work_area_id: 'barra' }, false],
    ['one of no area', {}, true],
    ['one whose only area is closed', { work_area_id: 'cerrada' }, true],
    ['one that nobody makes', { no_va_a_cocina: true }, false],
    ['its own that elsewhere nobody makes', { work_area_id: 'parrilla', no_va_a_cocina: true }, true],
  ])('sees of products %s', (_cual, cambios, esperado) => {
    expect(vaAlArea({ ...producto, ...cambios }, 'parrilla', activas)).toBe(esperado)
  })

  test('gets of a round only what it makes, cancelled dishes too, and everything that it does not know', () => {
    const [comanda] = armarComandas([pedido('p', { a: 'taco agua' })], null) as [ComandaPantalla]
    const [taco, agua] = comanda.items as [ComandaPantalla['items'][0], ComandaPantalla['items'][0]]
    const conCancelado = {
      ...comanda,
      items: [taco],
      cancelados: [{ id: 'c', item: agua, cantidad: 1, comanda, canceladoEn: 0 }],
    }
    const productos = new Map([['p-agua', { ...producto, work_area_id: 'barra' }]])
    const ver = (area: string | null) =>
      filtrarPorArea([conCancelado], () => area, { productos, areasActivas: activas })
    expect(ver('parrilla')).toEqual([{ ...comanda, items: [taco] }])
    expect(ver('barra')).toEqual([conCancelado])
    expect(ver(null)).toEqual([conCancelado])
  })

  test('shows all that goes into a bag where it is the only one, and at tables what the kitchen makes', () => {
    const sola = leerEstacion({ modo: 'expedidor', area_id: 'parrilla', area_nombre: 'Parrilla' })
    const ver = (donde: { table_id: string | null; is_takeaway: boolean }) =>
      sola && areaQueFiltra(sola, donde)
    expect(ver({ table_id: 'm', is_takeaway: false })).toBe('parrilla')
    expect(ver({ table_id: null, is_takeaway: true })).toBeNull()
  })
})

describe('the board', () => {
  const minuto = 60_000
  function leer(memoria: Memoria, pedidos: readonly PedidoCocina[], mas: Partial<Lectura> = {}) {
    return revisarTablero(memoria, {
      comandas: armarComandas(pedidos, null),
      pedidos: new Set(pedidos.map(({ id }) => id)),
      tachados: new Set(),
      terminadas: new Set(),
      pedidosCancelados: new Set(),
      descartadas: new Set(),
      ahora: 0,
      ...mas,
    })
  }
  const ids = (comandas: readonly { id: string }[]) => comandas.map(({ id }) => id)
  const cancelados = ({ recienCancelados }: ReturnType<typeof leer>) =>
    recienCancelados.map(({ id, cantidad }) => `${id} ${cantidad}`)

  test('rings for what it had not shown, not for what was there when it opened', () => {
    const uno = pedido('1', { a: 'x' })
    const alAbrir = leer(SIN_MEMORIA, [uno])
    expect(alAbrir.nuevas).toEqual([])
    const luego = leer(alAbrir.memoria, [uno, pedido('2', { b: 'y' })])
    expect(ids(luego.nuevas)).toEqual(['b'])
    const tachada = leer(luego.memoria, [uno], { tachados: new Set(['x']), pedidosCancelados: new Set() })
    expect(ids(tachada.lista)).toEqual([])
    // Opened again, it is new once more.
    expect(ids(leer(tachada.memoria, [uno]).nuevas)).toEqual(['a'])
  })

  test('tells of fewer pieces, of a line that is gone and of an order that was cancelled', () => {
    const { memoria } = leer(SIN_MEMORIA, [pedido('1', { a: 'taco:3 agua' }), pedido('2', { b: 'sopa:2' })])
    const despues = leer(memoria, [pedido('1', { a: 'taco:1' })], { pedidosCancelados: new Set(['2']) })
    expect(cancelados(despues)).toEqual(['taco~3-1 2', 'agua 1', 'sopa 2'])
    expect(despues.lista.map(({ id, items, cancelados }) => [id, items.length, cancelados?.length])).toEqual([
      ['a', 1, 2],
      ['b', 0, 1],
    ])

    const igual = leer(despues.memoria, [pedido('1', { a: 'taco:1' })], { ahora: 9 * minuto })
    expect(cancelados(igual)).toEqual([])
    expect(ids(igual.lista)).toEqual(['a', 'b'])
    expect(ids(leer(igual.memoria, [pedido('1', { a: 'taco:1' })], { ahora: 10 * minuto }).lista)).toEqual([
      'a',
    ])
    const quitada = leer(igual.memoria, [pedido('1', { a: 'taco:1' })], { descartadas: new Set(['b']) })
    expect(ids(quitada.lista)).toEqual(['a'])
  })

  test('says nothing of an order that left because it was paid hours ago', () => {
    const { memoria } = leer(SIN_MEMORIA, [pedido('1', { a: 'x' })])
    expect(pedidosPerdidos(memoria, new Set())).toEqual(['1'])
    const despues = leer(memoria, [])
    expect([cancelados(despues), despues.lista]).toEqual([[], []])
  })

  test('judges a lost order later when nobody could tell what became of it', () => {
    const { memoria } = leer(SIN_MEMORIA, [pedido('1', { a: 'x' })])
    const aCiegas = leer(memoria, [], { pedidosCancelados: null })
    expect(cancelados(aCiegas)).toEqual([])
    expect(cancelados(leer(aCiegas.memoria, [], { pedidosCancelados: new Set(['1']) }))).toEqual(['x 1'])
  })
})
