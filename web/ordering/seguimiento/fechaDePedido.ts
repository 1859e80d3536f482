import { format } from 'date-fns'
import { es } from 'date-fns/locale/es'

/** When an order was made, by the customer's own clock: "02 ene · 19:46". */
export function fechaDePedido(momento: string, conAno = false): string {
  return format(momento, conAno ? 'dd MMM yyyy · HH:mm' : 'dd MMM · HH:mm', { locale: es })
}
