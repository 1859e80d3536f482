import type { User } from '@supabase/supabase-js'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { hacer } from '@/pos/cola/hacer.ts'
import type { Hechos } from '@/pos/cola/llamadas.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'
import { armarPedido, type DatosPedido, esRonda, totalPedido } from '@/pos/offline/armarPedido.ts'
import { comandaDe, type Impresion, imprimirSinInternet } from '@/pos/offline/comandaSinInternet.ts'
import { pedidoSinInternet } from '@/pos/offline/pedidoSinInternet.ts'
import type { LineaOffline } from '@/pos/offline/preciosOffline.ts'
import { sacarComanda } from '@/printing/estacion/rondasDeEsteEquipo.ts'

/** Where an order is after it was sent. `total` includes the delivery fee, and the discount is not yet taken off. */
export type PedidoEnviado =
  | ({ readonly tipo: 'creado' } & Hechos['crear_pedido'])
  | ({
      readonly tipo: 'guardado'
      readonly orderId: string
      readonly folio: string | null
      readonly total: number
      readonly descuento: number
    } & Impresion)

/** Who sends it, and from where. */
export interface Remitente {
  readonly branchId: string
  readonly gestor: GestorSincronizacion | null
  readonly usuario: User | null
}

type PedidoPorEnviar = Omit<
  DatosPedido,
  'branchId' | 'meseroId' | 'meseroNombre' | 'orderId' | 'batchId' | 'items'
> & { readonly items: readonly LineaOffline[] }

/**
 * Makes an order, or adds a round to one, in the backend or, where that cannot be reached, in this device's queue. A
 * refusal is thrown; sent again with the same key, the order is still made once.
 */
export async function enviarPedido(
  pedido: PedidoPorEnviar,
  { branchId, gestor, usuario }: Remitente,
): Promise<PedidoEnviado> {
  const { ops, mapa } = gestor?.cola ?? { ops: [], mapa: {} }
  const datos = {
    ...pedido,
    // A screen may still know an order by the id that this device gave it.
    orderIdDestino: traducirIds(pedido.orderIdDestino, mapa),
    // Made before the first attempt: where only its answer is lost, the queue brings the order again under the same ids, and
    // screens know it for the one that they already show.
    orderId: nuevoUuid(),
    batchId: nuevoUuid(),
    items: pedido.items.map((linea) => ({ ...linea, id: nuevoUuid() })),
    branchId,
    meseroId: usuario?.id ?? null,
    meseroNombre: usuario?.user_metadata.full_name || usuario?.email || null,
  }
  const { orderIdDestino } = datos
  // What the queue still has to send about the order must arrive before this round.
  const detras = Boolean(orderIdDestino) && tieneOperacionesPendientes(ops, [orderIdDestino])
  const porCola = !leerConexion().enLinea || detras
  const op = {
    tipo: esRonda(datos) ? 'agregar_ronda' : 'crear_pedido',
    // Priced as on the ticket. Unlike one that is sold without network, the branch's station prints it.
    payload: { ...(await armarPedido(datos, null)), imprime_sucursal: true },
  } as const
  const paraLaCola = async () => {
    const pedido = await pedidoSinInternet(datos)
    const { folio, indicaciones, nota } = comandaDe(pedido, datos, !porCola)
    return { ...pedido, comanda: { folio, indicaciones, ...(nota && { nota }) } }
  }
  return sacarComanda(datos.batchId, async () => {
    const { hecho, enCola } = await hacer(gestor, op, { porCola, paraLaCola })
    if (hecho) return { tipo: 'creado', ...hecho }
    const { payload: guardado } = enCola
    return {
      tipo: 'guardado',
      orderId: guardado.order_id,
      folio: guardado.folio,
      total: totalPedido(guardado),
      descuento: guardado.descuento_monto,
      ...(await imprimirSinInternet(guardado, comandaDe(guardado, datos, !porCola))),
    }
  })
}
