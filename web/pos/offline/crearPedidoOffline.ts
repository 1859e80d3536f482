import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { leerMenuGuardado } from '@/core/local/menuGuardado.ts'
import { juntarIndicaciones } from '@/core/pedidos/juntarIndicaciones.ts'
import type { OrigenOperacion } from '@/pos/cola/ColaOperaciones.ts'
import { dispositivoRegistrado } from '@/pos/cola/dispositivo.ts'
import { siguienteFolio } from '@/pos/cola/GeneradorFolios.ts'
import type { OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import { armarPedido, type DatosPedido, esRonda, totalPedido } from '@/pos/offline/armarPedido.ts'
import type { Encolador } from '@/pos/offline/encolar.ts'
import type { Comanda } from '@/printing/Comanda.ts'
import { destinoDeComandas } from '@/printing/destinoDeComandas.ts'
import {
  anotarRondaImpresa,
  estacionTieneRonda,
  guardarSinPapel,
} from '@/printing/estacion/rondasDeEsteEquipo.ts'
import { imprimirComanda } from '@/printing/imprimirComanda.ts'

export interface PedidoOffline {
  readonly op: OperacionCola<'crear_pedido' | 'agregar_ronda'>
  readonly orderId: string
  readonly folio: string | null
  /** With the delivery fee, before the discount. */
  readonly total: number
  readonly descuento: number
  readonly impreso: boolean
  readonly errorImpresion?: string
}

/** The backend may have got the order, and only its answer was lost. */
const QUIZA_REPETIDA = 'Quizá ya salió con otro folio: revisa que no esté repetida'

/**
 * Sells without network: the order waits in the queue, and its kitchen ticket comes out of this device's printer. `origen`
 * has the id under which a first attempt was made on line.
 */
export async function crearPedidoOffline(
  gestor: Encolador,
  datos: DatosPedido,
  origen?: OrigenOperacion,
): Promise<PedidoOffline> {
  const { branchId } = datos
  if (!(await dispositivoRegistrado(branchId))) {
    throw new Error(
      'Esta Caja nunca se conectó a internet en esta sucursal: conéctala una vez para poder vender sin internet.',
    )
  }
  const armado = await armarPedido(datos, await leerMenuGuardado())
  const yaSalio = estacionTieneRonda(branchId, armado.batch_id)
  const pedido = {
    ...armado,
    folio: esRonda(datos) ? null : await siguienteFolio(branchId),
    imprime_sucursal: yaSalio || destinoDeComandas() === null,
  }
  const op = await gestor.encolar(esRonda(datos) ? 'agregar_ronda' : 'crear_pedido', pedido, origen)
  return {
    op,
    orderId: pedido.order_id,
    folio: pedido.folio,
    total: totalPedido(pedido),
    descuento: pedido.descuento_monto,
    ...(yaSalio
      ? { impreso: true }
      : await imprimir(
          { ...pedido, notas: juntarIndicaciones([...(datos.notasDeMesa ?? []), pedido.notas]) },
          pedido.folio ?? (datos.folioDestino || 'Ronda'),
          Boolean(origen?.op_id),
        )),
  }
}

/** The order is safe by now: a kitchen ticket that does not come out is told, not thrown. */
async function imprimir(
  pedido: PedidoEnCola,
  folio: string | null,
  quizaRepetida: boolean,
): Promise<Pick<PedidoOffline, 'impreso' | 'errorImpresion'>> {
  const comanda: Comanda = {
    folio,
    mesa: pedido.table_number === null ? null : String(pedido.table_number),
    tipo: pedido.tipo,
    mesero: pedido.mesero_nombre,
    creadoEn: pedido.creado_en,
    indicaciones: pedido.notas,
    items: pedido.items.map(({ quantity, nombre, notes }) => ({
      cantidad: quantity,
      nombre,
      notas: notes,
    })),
    ...(quizaRepetida && { nota: QUIZA_REPETIDA }),
    offline: true,
  }
  const resultado = await ponerEnPapel(pedido.batch_id, comanda)
  // Where the branch's station is to print it, this device has no printer to try again.
  if (!resultado.impreso && !pedido.imprime_sucursal) guardarSinPapel(pedido.batch_id, comanda)
  return resultado
}

/** Prints a round's ticket, at once or when somebody has put paper in. */
export async function ponerEnPapel(
  ronda: string,
  comanda: Comanda,
): Promise<Pick<PedidoOffline, 'impreso' | 'errorImpresion'>> {
  try {
    const resultado = await imprimirComanda(comanda)
    if (!resultado.ok) return { impreso: false, errorImpresion: resultado.error }
    anotarRondaImpresa(ronda)
    return { impreso: true }
  } catch (causa) {
    return { impreso: false, errorImpresion: palabrasDelError(causa, 'No se pudo imprimir') }
  }
}
