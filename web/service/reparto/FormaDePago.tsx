import { cobroEnPuerta, type Entrega } from '@/service/reparto/Entrega.ts'

const FORMAS: Readonly<Record<string, string>> = {
  tarjeta: 'Paga con tarjeta: lleva la terminal.',
  transferencia: 'Paga por transferencia.',
}

/** How the customer is going to pay: a driver who left without the terminal comes back without the money. */
export function FormaDePago({ order }: Pick<Entrega, 'order'>) {
  const forma = cobroEnPuerta(order).pagado ? undefined : FORMAS[order.payment_method ?? '']
  return forma && <span className="text-sm font-medium text-warning">{forma}</span>
}
