import { expect, test } from 'vitest'
import { agregarProducto } from '@/pos/ticket/lineasTicket.ts'
import { lineasPreCuenta } from '@/pos/ticket/preCuenta.ts'
import { ticketVacio } from '@/pos/ticket/Ticket.ts'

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
