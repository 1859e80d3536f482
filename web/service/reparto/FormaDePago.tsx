import { cobroEnPuerta, type Entrega } from '@/service/reparto/Entrega.ts'

const FORMAS: Readonly<Record<string, string>> = {
  tarjeta: 'Paga con tarjeta: lleva la terminal.',
  transferencia: 'Paga por transferencia.',
}

/** How the customer is going to pay: a driver who left without the terminal comes back without the money. */
export function FormaDePago({ order }: Pick<Entrega, 'order'>) {
  const { pagado, enCaja } = cobroEnPuerta(order)
  if (pagado) return null
  const forma = enCaja
    ? 'Caja ya registró este efectivo: antes de salir, confirma si lo cobras tú.'
    : FORMAS[order.payment_method ?? '']
  return forma && <span className="text-sm font-medium text-warning">{forma}</span>
}
