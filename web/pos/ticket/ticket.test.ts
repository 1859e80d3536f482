import { expect, test } from 'vitest'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { cambiarCantidad } from '@/pos/ticket/cambiarCantidad.ts'
import {
  agregarProducto,
  agregarPromocion,
  anotarLinea,
  conPreciosDeHoy,
  esGratis,
  quitarLinea,
} from '@/pos/ticket/lineasTicket.ts'
import { conContenido, ticketVacio, trasEnviar } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'

const taco = { id: 'taco', name: 'Taco', price: 25 }
const pollo = { id: 'pollo', product_id: 'taco', name: 'Pollo', price: 30 }

test('presses of one product add up, until somebody writes another note', () => {
  let lineas = agregarProducto(agregarProducto([], taco, pollo), taco, pollo)
  expect(lineas).toMatchObject([{ name: 'Taco (Pollo)', quantity: 2, unit_price: 30, notes: 'Pollo' }])
  lineas = agregarProducto(anotarLinea(lineas, lineas[0]?.id ?? '', ' sin salsa '), taco, pollo)
  expect(lineas.map(({ quantity, notes }) => [quantity, notes])).toEqual([
    [2, 'sin salsa'],
    [1, 'Pollo'],
  ])
  expect(cambiarCantidad(lineas, lineas[1]?.id ?? '', -1)).toHaveLength(1)
})

test('a ticket that waits for its table costs what the menu says by then', () => {
  const lineas = agregarProducto(agregarProducto([], taco), taco, pollo)
  const menu = (price: number, dePollo: number) => [
    { id: 'taco', price, proteins: [{ ...pollo, price: dePollo }] as ProductoCatalogo['proteins'] & {} },
  ]
  expect(conPreciosDeHoy(lineas, menu(25, 30))).toBe(lineas)
  expect(conPreciosDeHoy(lineas, menu(28, 30)).map(({ unit_price }) => unit_price)).toEqual([28, 30])
  expect(conPreciosDeHoy(lineas, menu(25, 33)).map(({ unit_price }) => unit_price)).toEqual([25, 33])
  // What has run out, or is in a copy of the menu no more, stays.
  expect(conPreciosDeHoy(lineas, [])).toBe(lineas)
})

test('what the buyer put together never joins another line', () => {
  const armado = { texto: 'Rollos: A', piezas: [{ product_id: 'a' }] }
  const lineas = agregarProducto(agregarProducto([], taco, null, armado), taco, null, armado)
  expect(lineas).toMatchObject([{ notes: 'Rollos: A', armado: armado.piezas }, {}])
})

test('of equally cheap products the one chosen first is free, and a promotion leaves the ticket whole', () => {
  const productos = [120, 90, 90].map((price, i) => ({ id: `${i}`, name: `P${i}`, price }))
  const promocion = { id: 'x', name: '3x2', price: 0, promotion_type: 'discount_cheapest' }
  const lineas = agregarPromocion(agregarProducto([], taco), promocion, productos, ['', 'sin hielo', ''])
  expect(lineas.map(({ unit_price }) => unit_price)).toEqual([25, 120, 0, 90])
  expect(lineas[2]).toMatchObject({ name: 'P1 (GRATIS - 3x2)', notes: 'Promoción: 3x2 | sin hielo' })
  expect(lineas.map(esGratis)).toEqual([false, false, true, false])
  expect(quitarLinea(lineas, lineas[1]?.id ?? '')).toMatchObject([{ product_id: 'taco' }])

  const [conPollo] = agregarPromocion([], promocion, [taco, taco], ['Pollo'], [{ proteina: pollo }])
  expect(conPollo).toMatchObject({ unit_price: 30, protein_id: 'pollo' })

  const fija = agregarPromocion(
    [],
    { ...promocion, price: 199, promotion_type: 'fixed_price' },
    productos,
    ['Rollos: A'],
    [{ piezas: [{ product_id: 'a' }] }],
  )
  expect(fija.map(({ unit_price }) => unit_price)).toEqual([199, 0, 0])
  // What goes into a combo leaves the stock in a promotion, too.
  expect(fija[0]).toMatchObject({ notes: 'Promoción: 3x2 | Rollos: A', armado: [{ product_id: 'a' }] })
})

test.each([
  ['percentage', 10, 'Descuento 10 %: Amigo', 5],
  ['percentage', 150, 'Descuento 150 %: Amigo', 50],
  ['fixed', 80, 'Descuento: Amigo', 50],
  ['courtesy', 100, 'Cortesía: Amigo', 50],
] as const)('%s %d is called "%s" and takes %d from 50', (type, value, etiqueta, descuento) => {
  const lineas = agregarProducto(agregarProducto([], taco), taco)
  const totales = totalesTicket(lineas, { type, value, reason: ' Amigo ' })
  expect(totales).toEqual({
    subtotal: 50,
    descuento,
    etiquetaDescuento: etiqueta,
    porPagar: 50 - descuento,
  })
})

test('the key belongs to the content: another customer keeps it, another line does not', () => {
  const ticket = ticketVacio('para_llevar')
  const cliente = { customerId: 'c', customerName: 'Ana' } as never
  const deAna = conContenido(ticket, { cliente, modo: 'para_llevar' })
  expect(deAna).toEqual({ ...ticket, cliente })
  expect(conContenido(ticket, { notas: 'rápido' }).clave).not.toBe(ticket.clave)
  // Nobody sees her name while the ticket is for a table.
  expect(conContenido(deAna, { modo: 'comedor' }).cliente).toBeNull()
})

test('what was added and chosen while the order was on its way is not lost with it', () => {
  const enviado = {
    ...ticketVacio('delivery'),
    lineas: agregarProducto([], taco),
    notas: 'sin prisa',
    descuento: { type: 'fixed', value: 5 } as never,
    cliente: { customerId: 'c', customerName: 'Ana' } as never,
  }
  expect(trasEnviar(enviado, enviado)).toEqual({ ...ticketVacio('para_llevar'), clave: expect.any(String) })
  const paraMesa = { modo: 'comedor', mesa: { id: 'm', numero: 6 }, notas: 'Alergia: cacahuate' } as const
  expect(trasEnviar(enviado, conContenido(enviado, paraMesa))).toMatchObject({ ...paraMesa, cliente: null })
  const lineas = agregarProducto(agregarProducto(enviado.lineas, taco), taco, pollo)
  expect(trasEnviar(enviado, { ...enviado, lineas }).lineas).toMatchObject([
    { name: 'Taco', quantity: 1 },
    { name: 'Taco (Pollo)', quantity: 1 },
  ])
})
