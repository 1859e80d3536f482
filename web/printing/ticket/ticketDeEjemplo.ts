/*
 * Makes up a complete bill, so that a design can be tried without a real order; company, branch
 * and tax rate may come from the caller.
 */
import type { DatosTicket } from '@/printing/DatosTicket.ts'

/**
 * Has each field filled, so that no branch line or review code stays empty.
 */
const SUCURSAL: DatosTicket['sucursal'] = {
  nombre: 'Centro',
  direccion: 'Av. Juárez 120, Centro',
  telefono: '5551234567',
  resenaUrl: 'https://example.com/resena',
}

/** A ticket to try a design with. Without a branch it takes one that has all there is to print. */
export function ticketDeEjemplo(
  empresa: DatosTicket['empresa'],
  sucursal: DatosTicket['sucursal'] = null,
  tasaIva = 0.16,
): DatosTicket {
  // The amounts agree: 90 + 65 + 105 is the total of 260. One dish has a note, so that printing
  // notes shows a difference.
  return {
    empresa,
    sucursal: sucursal ?? SUCURSAL,
    variasSucursales: true,
    folio: 'C1-0147',
    tipo: 'Mesa 5',
    cliente: 'María Hernández',
    mesero: 'Luis',
    personas: 3,
    fecha: '10/11/2026 20:35',
    pedidos: [
      {
        items: [
          { cantidad: 2, nombre: 'Tacos al pastor', subtotal: 90, notas: 'sin cebolla' },
          { cantidad: 1, nombre: 'Quesadilla de flor de calabaza', subtotal: 65, notas: null },
          { cantidad: 3, nombre: 'Agua de jamaica', subtotal: 105, notas: null },
        ],
      },
    ],
    importes: { envio: 0, descuento: 0, motivoDescuento: null, saldo: 0, propina: 0, total: 260 },
    pagadoEnLinea: false,
    tasaIva,
    provisional: false,
  }
}
