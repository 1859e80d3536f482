import { leerComanderaLocal } from '@/printing/comanda/comanderaLocal.ts'
import { impresoraCocinaOTicket } from '@/printing/impresoraCocina.ts'
import { impresoraTicket } from '@/printing/impresoraTicket.ts'
import { disenoTicketActual } from '@/printing/ticket/normalizarDisenoTicket.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'

/** Where this device prints kitchen tickets; null when it has no printer, like a waiter's phone. */
export function destinoDeComandas(): string | null {
  return leerComanderaLocal().destino || impresoraCocinaOTicket()
}

/** Letters on a line of the kitchen tickets that this device prints there. */
export function anchoDeComandas(destino: string): number {
  const comandera = leerComanderaLocal()
  // The branch's width is that of its kitchen printers: on the narrower paper of the bills it would break words.
  const enLaDeTickets = destino !== comandera.destino && destino === impresoraTicket()
  return enLaDeTickets ? columnasDe(disenoTicketActual().anchoPapel) : comandera.anchoLinea
}
