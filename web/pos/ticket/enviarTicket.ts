/*
 * Translates the till's ticket into the order that `enviarPedido` takes, and adds the amount to
 * pay to its answer. Failures in sending come back as `rechazado` instead of being thrown, so the
 * caller has one result to handle, which `avisarEnvio` can put into words. The ticket itself is
 * only read; emptying it is left to the caller.
 */
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { tipoPedidoRpc } from '@/pos/cobro/cobroCaja.ts'
import type { ClienteEnCola } from '@/pos/cola/OperacionCola.ts'
import { conReferencias } from '@/pos/domicilio/conReferencias.ts'
import { enviarPedido, type PedidoEnviado, type Remitente } from '@/pos/offline/enviarPedido.ts'
import type { Ticket } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'

/** Where the ticket is after it was sent. Only a refused one is still the cashier's to mend. */
export type ResultadoEnvio =
  (PedidoEnviado & { readonly porPagar: number }) | { readonly tipo: 'rechazado'; readonly mensaje: string }

/** Makes an order of the ticket, in the backend or, where that cannot be reached, in this till's queue. */
export async function enviarTicket(
  ticket: Ticket,
  comensales: number | null,
  remitente: Remitente,
  /** What is noted on the table's other orders. */
  notasDeMesa: readonly (string | null)[] = [],
): Promise<ResultadoEnvio> {
  const { descuento, etiquetaDescuento } = totalesTicket(ticket.lineas, ticket.descuento)
  // `conContenido` keeps the table when the mode changes, so one chosen earlier must not travel
  // with a takeaway or delivery order.
  const mesa = ticket.modo === 'comedor' ? ticket.mesa : null
  const pedido = {
    tipo: tipoPedidoRpc(ticket.modo),
    items: ticket.lineas.map((linea) => ({ ...linea, nombre: linea.name })),
    tableId: mesa?.id ?? null,
    tableNumber: mesa?.numero ?? null,
    guests: comensales,
    notas: ticket.notas,
    notasDeMesa,
    cliente: clienteDelPedido(ticket),
    descuento:
      ticket.descuento && descuento > 0
        ? {
            valor: ticket.descuento.value,
            tipo: ticket.descuento.type,
            motivo: etiquetaDescuento,
            pin: ticket.descuento.pin ?? null,
          }
        : null,
    clave: ticket.clave,
  }
  try {
    // Without `await` here a rejected promise would slip past the catch below.
    const enviado = await enviarPedido(pedido, remitente)
    // `total` still includes the discount: 250 with 25 off leaves 225 to pay.
    return { ...enviado, porPagar: redondearCentavos(enviado.total - enviado.descuento) }
  } catch (causa) {
    return { tipo: 'rechazado', mensaje: palabrasDelError(causa, 'Revisa tu conexión e intenta de nuevo.') }
  }
}

/**
 * Empty strings become null, as does a name of blanks only. The address goes along for deliveries
 * alone.
 */
function clienteDelPedido({ modo, cliente }: Ticket): ClienteEnCola | null {
  if (!cliente) return null
  const { address, crossStreets: cross_streets, addressNotes: notes } = cliente
  return {
    id: cliente.customerId || null,
    nombre: cliente.customerName.trim() || null,
    telefono: cliente.customerPhone || null,
    direccion: modo === 'delivery' ? conReferencias({ address, cross_streets, notes }) : null,
  }
}
