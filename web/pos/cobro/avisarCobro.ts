import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { etiquetasMetodoPago } from '@/payments/etiquetasMetodoPago.ts'
import type { MetodoCobro } from '@/payments/MetodoPago.ts'
import type { ResultadoCobro } from '@/pos/cobro/cobrarCuenta.ts'
import type { ClienteLigado } from '@/pos/cobro/ligarCliente.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { avisar } from '@/ui/avisos.tsx'

const nombreMetodo = (metodo: string) => etiquetasMetodoPago[metodo] ?? metodo

/** Tells the cashier what became of a charge. */
export function avisarCobro(
  resultado: Exclude<ResultadoCobro, { tipo: 'cambio' }>,
  cuenta: CuentaAbierta,
  metodo: MetodoCobro,
): void {
  // What went wrong with this account before is over; what went wrong with others is not.
  const sobre = `cobro ${cuenta.key}`
  avisar.retirar(sobre)
  switch (resultado.tipo) {
    case 'cobrado': {
      if (resultado.cliente) avisarCliente(resultado.cliente)
      if (cuenta.paidOnline) {
        avisar.exito('Cuenta cerrada', {
          descripcion: `Pedido ya pagado en línea (Stripe) por ${formatearImporte(cuenta.totalAmount - cuenta.promoDiscount)}. No se cobró en caja.`,
        })
        return
      }
      const { pagos } = resultado
      const como =
        pagos.length > 1
          ? ` (${pagos.map((pago) => `${nombreMetodo(pago.metodo)} ${formatearImporte(Number(pago.monto))}`).join(' + ')})`
          : ` - ${nombreMetodo(resultado.metodo)}`
      avisar.exito(resultado.repetido ? 'Venta ya registrada' : 'Venta finalizada', {
        descripcion: `Total cobrado: ${formatearImporte(resultado.cobrado)}${como}`,
      })
      return
    }
    case 'guardado':
      if (cuenta.paidOnline) {
        avisar.exito('Cierre guardado sin internet', {
          descripcion: 'El pedido ya estaba pagado en línea. Se sube solo cuando vuelva el internet.',
        })
      } else {
        avisar.exito('Venta guardada sin internet', {
          descripcion: `Cobrado ${formatearImporte(resultado.monto)} - ${nombreMetodo(metodo)}. Se sube sola cuando vuelva el internet.`,
        })
      }
      return
    case 'yaCobrada':
      avisar.error('Cuenta ya cobrada', {
        descripcion: 'Esta cuenta ya se cobró (posiblemente en otra terminal).',
      })
      return
    case 'fallido':
      avisar.error('Error al cobrar', { descripcion: resultado.mensaje, sobre })
  }
}

/** Has a place of its own: the message of the sale comes at the same moment, and would take this one away. */
const sobre = 'cliente'

function avisarCliente(cliente: ClienteLigado): void {
  const club = nombreClubLealtad()
  if (cliente.tipo === 'noGuardado') {
    avisar.error('No se guardó el teléfono del cliente', { descripcion: cliente.mensaje })
  } else if (cliente.tipo === 'sinRed') {
    avisar.nota('El cliente se guarda después', {
      descripcion: 'Se fue el internet después de cobrar. Lo que ganó se suma solo cuando vuelva.',
      sobre,
    })
  } else if (cliente.ganado > 0) {
    avisar.exito(cliente.inscrito ? `¡Bienvenido a ${club}!` : club, {
      descripcion: `Ganó ${formatearImporte(cliente.ganado)}. Su saldo: ${formatearImporte(cliente.saldo)}.`,
      sobre,
    })
  } else if (cliente.inscrito) {
    avisar.exito(`Inscrito a ${club}`, {
      descripcion: 'Desde su próxima compra sin descuento gana cashback.',
      sobre,
    })
  } else if (!cliente.nuevo && cliente.visitas > 1) {
    avisar.nota('Cliente frecuente', { descripcion: `Lleva ${cliente.visitas} pedidos con nosotros.` })
  }
}
