import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { juntarIndicaciones } from '@/core/pedidos/juntarIndicaciones.ts'
import type { PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import type { DatosPedido } from '@/pos/offline/armarPedido.ts'
import type { Comanda } from '@/printing/Comanda.ts'
import {
  anotarRondaImpresa,
  estacionTieneRonda,
  faltaEnPapel,
  soltarComanda,
} from '@/printing/estacion/rondasDeEsteEquipo.ts'
import { imprimirComanda } from '@/printing/imprimirComanda.ts'

export interface Impresion {
  readonly impreso: boolean
  readonly errorImpresion?: string
}

/** The backend may have got the order, and only its answer was lost. */
const QUIZA_REPETIDA = 'Quizá ya salió con otro folio: revisa que no esté repetida'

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
  try {
    if (estacionTieneRonda(branch_id, batch_id)) return { impreso: true }
    return await ponerEnPapel(batch_id, comanda)
  } finally {
    soltarComanda(batch_id)
  }
}

/** The ticket of a round that this device has yet to print, as far as it knows. */
export function comandaPorImprimir(pedido: PedidoEnCola): Comanda | null {
  const falta = faltaEnPapel(pedido)
  if (falta === 'no') return null
  const comanda = pedido.comanda ?? comandaDe(pedido, {}, false)
  return falta === 'si' ? comanda : { nota: 'Quizá ya salió: revisa que no esté repetida', ...comanda }
}

/** Prints a round's ticket, at once or when somebody has put paper in. */
export async function ponerEnPapel(ronda: string, comanda: Comanda): Promise<Impresion> {
  try {
    const resultado = await imprimirComanda(comanda)
    if (!resultado.ok) return { impreso: false, errorImpresion: resultado.error }
    anotarRondaImpresa(ronda)
    return { impreso: true }
  } catch (causa) {
    return { impreso: false, errorImpresion: palabrasDelError(causa, 'No se pudo imprimir') }
  }
}
