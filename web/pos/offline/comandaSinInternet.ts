import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { juntarIndicaciones } from '@/core/pedidos/juntarIndicaciones.ts'
import type { OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import type { DatosPedido } from '@/pos/offline/armarPedido.ts'
import type { Comanda } from '@/printing/Comanda.ts'
import {
  anotarRondaFallida,
  anotarRondaImpresa,
  estacionTieneRonda,
  faltaEnPapel,
  sacarComanda,
  seImprimioAqui,
} from '@/printing/estacion/rondasDeEsteEquipo.ts'
import { imprimirComanda } from '@/printing/imprimirComanda.ts'

export interface Impresion {
  readonly impreso: boolean
  readonly errorImpresion?: string
}

/** The backend may have got the order, and only its answer was lost. */
const QUIZA_REPETIDA = 'Quizá ya salió con otro folio: revisa que no esté repetida'
/** The page ended while it was at the printer. */
const QUIZA_SALIO = 'Quizá ya salió: revisa que no esté repetida'

/** The kitchen's ticket of an order that waits in the queue. */
export const comandaDe = (
  pedido: PedidoEnCola,
  { notasDeMesa = [], folioDestino }: Pick<DatosPedido, 'notasDeMesa' | 'folioDestino'>,
  quizaRepetida: boolean,
): Comanda => ({
  folio: pedido.folio ?? (folioDestino || 'Ronda'),
  mesa: pedido.table_number === null ? null : String(pedido.table_number),
  tipo: pedido.tipo,
  mesero: pedido.mesero_nombre,
  creadoEn: pedido.creado_en,
  indicaciones: juntarIndicaciones([...notasDeMesa, pedido.notas]),
  items: pedido.items.map(({ quantity, nombre, notes }) => ({ cantidad: quantity, nombre, notas: notes })),
  ...(quizaRepetida && { nota: QUIZA_REPETIDA }),
  offline: true,
})

/**
 * Prints the ticket of an order that the queue has stored. The order is safe by now: a ticket that does not come out is told, not
 * thrown.
 */
export async function imprimirSinInternet(
  { branch_id, batch_id }: PedidoEnCola,
  comanda: Comanda,
): Promise<Impresion> {
  if (estacionTieneRonda(branch_id, batch_id)) return { impreso: true }
  const impresion = await ponerEnPapel(batch_id, comanda)
  if (!impresion.impreso) anotarRondaFallida(batch_id)
  return impresion
}

export interface ComandaPendiente {
  readonly comanda: Comanda
  /** Whether nobody knows if it is on paper. */
  readonly quizas: boolean
}

/** The ticket of a round that this device has yet to print, as far as it knows, without what has been voided since. */
export function comandaPorImprimir(
  pedido: PedidoEnCola,
  ops: readonly OperacionCola[],
): ComandaPendiente | null {
  const falta = faltaEnPapel(pedido)
  if (falta === 'no') return null
  const items = pedido.items
    .map((renglon) => ({
      ...renglon,
      quantity: ops.reduce((quedan, op) => quedan - anulados(op, renglon.id), renglon.quantity),
    }))
    .filter(({ quantity }) => quantity > 0)
  if (items.length === 0) return null
  const quizas = falta === 'quizas'
  const comanda = { ...comandaDe({ ...pedido, items }, {}, false), ...pedido.comanda }
  return { comanda: quizas ? { nota: QUIZA_SALIO, ...comanda } : comanda, quizas }
}

const anulados = ({ tipo, estado, payload }: OperacionCola, renglon: string): number =>
  tipo === 'cancelar_item' && estado !== 'rechazado' && payload.item_id === renglon ? payload.cantidad : 0

/** Prints a ticket that did not come out, unless another tab has done so meanwhile. */
export const imprimirDespues = ({ batch_id }: PedidoEnCola, { comanda }: ComandaPendiente) =>
  sacarComanda(batch_id, async () =>
    seImprimioAqui(batch_id) ? { impreso: true } : ponerEnPapel(batch_id, comanda),
  )

async function ponerEnPapel(ronda: string, comanda: Comanda): Promise<Impresion> {
  try {
    const resultado = await imprimirComanda(comanda)
    if (!resultado.ok) return { impreso: false, errorImpresion: resultado.error }
    anotarRondaImpresa(ronda)
    return { impreso: true }
  } catch (causa) {
    return { impreso: false, errorImpresion: palabrasDelError(causa, 'No se pudo imprimir') }
  }
}
