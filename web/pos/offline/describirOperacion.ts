/*
 * Turns a queued operation into a title, a ticket number and an amount for display. The
 * operation's type selects the branch, and with it the shape of the payload that is read. Orders
 * and rounds get their amount from `totalPedido`, while the other known types carry theirs or the
 * figures to work it out. Nothing is changed or looked up, so the result depends on the operation
 * alone.
 */
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import { totalPedido } from '@/pos/offline/armarPedido.ts'

interface DescripcionOperacion {
  readonly titulo: string
  readonly ticket: string | null
  readonly monto: number | null
}

/** How people read a queued operation. */
export function describirOperacion(op: OperacionCola): DescripcionOperacion {
  switch (op.tipo) {
    case 'crear_pedido': {
      const { descuento_monto, folio } = op.payload
      // `totalPedido` leaves the discount out, so it comes off here: lines of 200, a fee of 30 and
      // a discount of 20 give 210.
      const monto = redondearCentavos(totalPedido(op.payload) - descuento_monto)
      return { titulo: `Pedido ${destinoDe(op.payload)}`, ticket: folio, monto }
    }
    case 'agregar_ronda': {
      const { table_number } = op.payload
      const titulo = table_number ? `Ronda mesa ${table_number}` : 'Ronda'
      // `armarPedido` gives a round no delivery fee and passes on no chosen discount, so the total
      // needs no subtraction.
      return { titulo, ticket: null, monto: totalPedido(op.payload) }
    }
    case 'cobrar':
      return { titulo: `Cobro ${op.payload.etiqueta}`, ticket: null, monto: op.payload.monto }
    case 'cancelar_item': {
      const { cantidad, nombre, unit_price } = op.payload
      return {
        titulo: `Cancelación: ${cantidad}× ${nombre}`,
        ticket: null,
        monto: redondearCentavos(unit_price * cantidad),
      }
    }
    case 'abrir_caja':
      return { titulo: 'Apertura de caja', ticket: null, monto: op.payload.fondo }
    case 'retiro':
      return { titulo: `Retiro: ${op.payload.motivo}`, ticket: null, monto: op.payload.monto }
    default:
      // The type is unknown: another version of the client has left the operation in the store.
      return { titulo: (op as { tipo: string }).tipo, ticket: null, monto: null }
  }
}

function destinoDe({ tipo, table_number }: PedidoEnCola): string {
  if (tipo === 'mesa' && table_number) return `mesa ${table_number}`
  return tipo === 'domicilio' ? 'a domicilio' : 'para llevar'
}
