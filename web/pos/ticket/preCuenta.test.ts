import { expect, test } from 'vitest'
import { agregarProducto } from '@/pos/ticket/lineasTicket.ts'
import { lineasPreCuenta } from '@/pos/ticket/preCuenta.ts'
import { conContenido, ticketVacio } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'

test('a long name gives way to its amount', () => {
  const lineas = agregarProducto([], { id: 'p', name: 'Charola de mariscos para compartir', price: 1250 })
  const papel = lineasPreCuenta({ ...ticketVacio(), lineas }, Date.parse('2027-01-02T03:05:00Z'))
  expect(papel[1]?.trim()).toBe('Para Llevar')
  expect(papel[2]?.trim()).toBe('01/01/2027 21:05')
  expect(papel[4]).toBe('1x Charola de mariscos\u00a0$1,250.00')
  expect(papel[4]).toHaveLength(32)
  expect(papel[6]?.replaceAll('\u00a0', ' ')).toMatch(/^TOTAL: +\$1,250\.00$/)
  const conDescuento = {
    ...ticketVacio(),
    lineas,
    descuento: { type: 'fixed', value: 250, reason: '' } as const,
  }
  expect(lineasPreCuenta(conDescuento, 0).join().replaceAll('\u00a0', ' ')).toMatch(/TOTAL: +\$1,000\.00/)
})

test('who orders by phone is told what the driver will ask for', () => {
  const lineas = agregarProducto([], { id: 'p', name: 'Taco', price: 145 })
  const domicilio = conContenido(ticketVacio(), { lineas, modo: 'delivery', envio: 35 })
  expect(totalesTicket(lineas, null, domicilio.envio).porPagar).toBe(180)
  expect(lineasPreCuenta(domicilio, 0).join().replaceAll('\u00a0', ' ')).toMatch(
    /Envío: +\$35\.00,TOTAL: +\$180/,
  )
  // She comes by for it after all.
  expect(conContenido(domicilio, { modo: 'para_llevar' }).envio).toBe(0)
})
