import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import type { Comanda } from '@/printing/Comanda.ts'

/** The ticket in one line, for lists and messages: "Barra · Mesa 5 · C1-0147". */
export function etiquetaComanda(comanda: Comanda): string {
  return [comanda.area, lugar(comanda), comanda.folio].filter(Boolean).join(' · ')
}

function lugar({ tipo, mesa }: Comanda): string {
  switch (tipo) {
    case 'mesa':
      return `Mesa ${mesa ?? ''}`.trim()
    case 'domicilio':
      return tiposDePedido.delivery
    default:
      return tiposDePedido.pickup
  }
}
