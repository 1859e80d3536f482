import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { montoDescuento } from '@/pos/cobro/calcularDescuento.ts'
import type { DescuentoAplicado } from '@/pos/cobro/DescuentoAplicado.ts'
import type { LineaTicket } from '@/pos/ticket/LineaTicket.ts'

interface TotalesTicket {
  readonly subtotal: number
  readonly descuento: number
  readonly etiquetaDescuento: string
  readonly porPagar: number
}

/** What the ticket comes to, as its order will: whoever orders by phone is told this amount. */
export function totalesTicket(
  lineas: readonly LineaTicket[],
  elegido: DescuentoAplicado | null,
  envio = 0,
): TotalesTicket {
  const subtotal = redondearCentavos(
    lineas.reduce((suma, linea) => suma + linea.unit_price * linea.quantity, 0),
  )
  const descuento = elegido && subtotal > 0 ? montoDescuento(elegido.type, elegido.value, subtotal) : 0
  return {
    subtotal,
    descuento,
    etiquetaDescuento: elegido ? etiquetaDe(elegido) : '',
    porPagar: Math.max(0, redondearCentavos(subtotal - descuento + (lineas.length > 0 ? envio : 0))),
  }
}

function etiquetaDe({ type, value, reason }: DescuentoAplicado): string {
  const nombres = { courtesy: 'Cortesía', percentage: `Descuento ${value} %`, fixed: 'Descuento' }
  return reason.trim() ? `${nombres[type]}: ${reason.trim()}` : nombres[type]
}
