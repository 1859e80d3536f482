import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { fechaEnPapel } from '@/core/fechas/fechaEnPapel.ts'
import { PARA_LLEVAR, tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { centrado, renglon, separador } from '@/pos/papel/columnas.ts'
import { imprimirEnVentana } from '@/pos/papel/imprimirEnVentana.ts'
import type { Ticket } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'

/** The ticket on paper before it is sent, without its notes. */
export function lineasPreCuenta(
  { lineas, modo, mesa, envio, descuento: aplicado }: Ticket,
  ahora: number,
): string[] {
  const { subtotal, descuento, etiquetaDescuento, porPagar } = totalesTicket(lineas, aplicado, envio)
  const lugar =
    modo === 'delivery'
      ? tiposDePedido.delivery
      : modo === 'comedor' && mesa
        ? `Mesa ${mesa.numero}`
        : PARA_LLEVAR
  return [
    centrado('*** PRE-CUENTA ***'),
    centrado(lugar),
    centrado(fechaEnPapel(ahora)),
    separador,
    ...lineas.map((linea) =>
      renglon(`${linea.quantity}x ${linea.name}`, formatearImporte(linea.unit_price * linea.quantity)),
    ),
    separador,
    // The guests pay what the till asks for.
    ...(descuento > 0
      ? [
          renglon('Subtotal:', formatearImporte(subtotal)),
          renglon(`${etiquetaDescuento || 'Descuento'}:`, formatearImporte(-descuento)),
        ]
      : []),
    ...(envio > 0 ? [renglon('Envío:', formatearImporte(envio))] : []),
    renglon('TOTAL:', formatearImporte(porPagar)),
    separador,
    centrado('Este NO es un comprobante fiscal'),
  ]
}

export function imprimirPreCuenta(ticket: Ticket): void {
  if (ticket.lineas.length > 0) imprimirEnVentana('Pre-cuenta', lineasPreCuenta(ticket, ahoraServidor()))
}
