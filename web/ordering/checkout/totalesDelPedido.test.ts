import { expect, test } from 'vitest'
import {
  ahorroAlRegistrarse,
  type ClubDelCliente,
  totalesDelPedido,
} from '@/ordering/checkout/totalesDelPedido.ts'
import type { Cotizacion } from '@/site/pedidos/useCotizacion.ts'

const club: ClubDelCliente = {
  activo: true,
  miembro: true,
  puede_usar: true,
  saldo: 500,
  pct_hoy: null,
  pct_base: 5,
}
const cotizacion = { subtotal: 200, descuento: 0, envio: 30, total_a_pagar: 230 } as Cotizacion
const pedido = { subtotal: 180, tipo: 'delivery', envio: 25, cotizacion, club, usarSaldo: false } as const

test.each([
  ['balance never pays the delivery', { usarSaldo: true }, { saldoAplicado: 200, total: 30, ganancia: 0 }],
  ['it waits for the tick', {}, { saldoUsable: true, saldoAplicado: 0, total: 230, ganancia: 10 }],
  [
    'below the minimum there is none to use',
    { usarSaldo: true, club: { ...club, puede_usar: false } },
    { saldoUsable: false, total: 230 },
  ],
  ['what is cheaper earns nothing', { cotizacion: { ...cotizacion, descuento: 20 } }, { ganancia: 0 }],
  [
    'without a quote the screen’s prices count',
    { cotizacion: null },
    { subtotal: 180, envio: 25, total: 205 },
  ],
  ['nothing is brought that is picked up', { cotizacion: null, tipo: 'pickup' }, { envio: 0, total: 180 }],
  ['guests earn nothing', { club: null, usarSaldo: true }, { saldoAplicado: 0, total: 230, ganancia: 0 }],
] as const)('%s', (_caso, cambios, totales) => {
  expect(totalesDelPedido({ ...pedido, ...cambios })).toMatchObject(totales)
})

test('the welcome coupon saves what it takes off beyond a promotion', () => {
  expect(ahorroAlRegistrarse({ subtotal: 300, descuento: 50 }, 10)).toBe(0)
  expect(ahorroAlRegistrarse({ subtotal: 333.33, descuento: 10 }, 12.5)).toBe(31.67)
})
