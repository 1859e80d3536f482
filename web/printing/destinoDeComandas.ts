import { leerComanderaLocal } from '@/printing/comanda/comanderaLocal.ts'
import { impresoraCocinaOTicket } from '@/printing/impresoraCocina.ts'

/** Where this device prints kitchen tickets; null when it has no printer, like a waiter's phone. */
export function destinoDeComandas(): string | null {
  return leerComanderaLocal().destino || impresoraCocinaOTicket()
}
