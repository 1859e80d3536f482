/*
 * Checks an account on paper in both its forms, the 32-column bill for the browser and the data of
 * the printed ticket. Both start from the same delivery order and take the amounts of the charge
 * separately, so each test can vary discount, balance and tip. The expected amounts can be
 * followed by hand from the products to the total.
 */
import { expect, test } from 'vitest'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { ajustesCuenta } from '@/pos/papel/ajustesCuenta.ts'
import { datosTicket } from '@/pos/papel/datosTicket.ts'
import { lineasCuenta } from '@/pos/papel/imprimirCuentaNavegador.ts'
import { armarBloquesTicket } from '@/printing/ticket/armarBloquesTicket.ts'
import { normalizarDisenoTicket } from '@/printing/ticket/normalizarDisenoTicket.ts'

/**
 * 03:05 UTC is still the evening before on the expected bill, which reads 01/01/2027 21:05.
 */
const AHORA = Date.parse('2027-01-02T03:05:00Z')
const taco = { quantity: 2, product_name: 'Taco', subtotal: 300, notes: 'sin cebolla' }
/**
 * 300 for the tacos, where `subtotal` covers both, and 40 for the delivery.
 */
const aDomicilio = {
  orders: [{ order_items: [taco], guests: null }],
  totalAmount: 340,
  deliveryFeeTotal: 40,
  orderType: 'delivery',
  orderNumber: '118',
  offline: true,
} as unknown as CuentaAbierta
const conDescuento = { descuento: 30, motivoDescuento: 'Cliente frecuente', saldo: 20, propina: 0 }
const sinNada = { descuento: 0, motivoDescuento: null, saldo: 0, propina: 0 }

test('the bill leads from the products to what is owed, and says nothing where both are the same', () => {
  expect(ajustesCuenta({ totalAmount: 500, deliveryFeeTotal: 0 }, sinNada)).toEqual({
    lineas: [],
    total: 500,
  })
  // Styled lines are reduced to their text and runs of hard spaces to one blank, so the comparison
  // does not depend on the padding.
  const papel = lineasCuenta(aDomicilio, conDescuento, AHORA)
    .map((linea) => (typeof linea === 'string' ? linea : linea.texto))
    .map((linea) => linea.replace(/\u00a0+/g, ' ').trim())
  // '-$30.00' takes 7 of the 32 columns and one stays blank, so the discount's label is cut to 24
  // characters.
  expect(papel).toEqual([
    'CUENTA',
    'Folio: 118',
    'TICKET PROVISIONAL',
    'DOMICILIO',
    '01/01/2027 21:05',
    expect.stringMatching(/^-{32}$/),
    '2x Taco $300.00',
    '+ sin cebolla',
    expect.stringMatching(/^-{32}$/),
    'SUBTOTAL: $300.00',
    'ENVIO: $40.00',
    'DESCUENTO (Cliente frecu -$30.00',
    'SALDO: -$20.00',
    'TOTAL: $290.00',
    expect.stringMatching(/^-{32}$/),
    '¡Gracias por su preferencia!',
  ])
})

test('whoever hands over food that was paid online reads on its paper not to charge it', () => {
  const pagada = { ...aDomicilio, paidOnline: true }
  const emision = { empresa: null, sucursal: null, variasSucursales: false, resenaUrl: null, ahora: AHORA }
  // Tip suggestions are switched on in the design, so their absence below is due to the online
  // payment.
  const conPropinas = normalizarDisenoTicket({ totales: { propinaSugerida: [10, 15] } })
  const textos = (cuenta: CuentaAbierta) =>
    JSON.stringify(armarBloquesTicket(datosTicket(cuenta, sinNada, emision), conPropinas))
  expect(textos(aDomicilio)).toMatch(/Propina sugerida/)
  expect(textos(pagada)).not.toMatch(/Propina sugerida/)
  // The ticket has the notice without an accent, the browser's bill with one.
  expect(textos(pagada)).toMatch(/PAGADO EN LINEA, NO COBRAR/)
  expect(JSON.stringify(lineasCuenta(pagada, sinNada, AHORA))).toMatch(/PAGADO EN LÍNEA, NO COBRAR/)
})

test("the printed ticket's subtotal can be worked out of its amounts", () => {
  const { importes, provisional, empresa } = datosTicket(
    aDomicilio,
    { ...conDescuento, propina: 31 },
    {
      empresa: {
        slug: 'la-fonda',
        name: 'La Fonda',
        branding: { logo_url: 'https://x.test/l.png' },
        contact: {},
      } as never,
      sucursal: null,
      variasSucursales: false,
      resenaUrl: null,
      ahora: AHORA,
    },
  )
  // 340 − 30 − 20 + 31 = 321.
  expect(importes).toMatchObject({ envio: 40, descuento: 30, saldo: 20, propina: 31, total: 321 })
  const { total, descuento, saldo, propina, envio } = importes
  // The same way back: 321 + 30 + 20 − 31 − 40 = 300, the price of the tacos.
  expect(total + descuento + saldo - propina - envio).toBe(300)
  expect(provisional).toBe(true)
  expect(empresa).toMatchObject({ logoUrl: 'https://x.test/l.png', sitio: 'la-fonda.tavrix.mx' })
})
