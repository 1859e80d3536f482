import { conForma } from '@/core/backend/conForma.ts'
import type { RespuestaDeLlamada } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { revelarPin } from '@/core/local/pinProtegido.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { LineaPago } from '@/payments/MetodoPago.ts'
import { type ClienteLigado, ligarCliente } from '@/pos/cobro/ligarCliente.ts'
import { conPermiso, PIN_OLVIDADO, rechazar } from '@/pos/cola/conPermiso.ts'
import type { OperacionNueva } from '@/pos/cola/dependencias.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import type { CobroEnCola, PayloadsCola, PedidoEnCola, TipoOperacion } from '@/pos/cola/OperacionCola.ts'
import { type PistaDeRechazo, traePista } from '@/pos/cola/pistaDeRechazo.ts'
import { mientrasSale, seImprimioAqui } from '@/printing/estacion/rondasDeEsteEquipo.ts'

// What the backend is asked for each kind of operation: at once, while a person waits, and later by the queue.

export interface Momento {
  readonly rpc: LlamadorRpc
  /**
   * Whether a person waits for the answer. What the queue brings has happened: it counts with the time and the prices of that
   * moment, and nobody asks whether a screen showed what is there now.
   */
  readonly enVivo: boolean
  /** Loyalty balance that a charge uses. It is allowed for this moment alone, so that no queue holds it. */
  readonly club?: { readonly monto: number; readonly autorizacion: string | null } | undefined
}

/** What the backend makes of each kind. */
export interface Hechos {
  /** The session that is open now: the cashier may have had another one. */
  readonly abrir_caja: string
  readonly crear_pedido: PedidoHecho
  readonly agregar_ronda: PedidoHecho
  readonly cancelar_item: true
  readonly cobrar: CobroHecho
  readonly retiro: string
}

interface PedidoHecho {
  readonly orderId: string
  /** With the delivery fee, before the discount. */
  readonly total: number
  readonly descuento: number
  readonly envio: number
}

interface CobroHecho {
  readonly cobrado: number
  readonly pagos?: readonly LineaPago[]
  readonly metodo?: string
  /** The sale had been recorded by an earlier try, whose answer was lost. */
  readonly repetido?: boolean
  readonly cliente: ClienteLigado | null
}

/** Without data and without an error it is no answer of the backend's. */
interface Respuesta<Hecho> extends RespuestaDeLlamada<Hecho> {
  /** The ids that the backend gave, by those of this device. */
  readonly ids?: Readonly<Record<string, string>>
  /** Why a part of it has not arrived. All of it is then sent again, and counts once. */
  readonly falta?: string | undefined
}

/** Tells the backend of an operation. Told twice, under the same ids and keys, it counts once. */
export async function llamar<Tipo extends TipoOperacion>(
  { tipo, payload }: OperacionNueva<Tipo>,
  op_id: string,
  momento: Momento,
): Promise<Respuesta<Hechos[Tipo]>> {
  // Another version of the client may have left an unknown one in the store.
  if (!Object.hasOwn(llamadas, tipo)) return rechazar(`Operación desconocida: ${tipo}`)
  return llamadas[tipo](payload, momento, op_id)
}

const llamadas: {
  readonly [Tipo in TipoOperacion]: (
    payload: PayloadsCola[Tipo],
    momento: Momento,
    op_id: string,
  ) => Promise<Respuesta<Hechos[Tipo]>>
} = {
  async abrir_caja({ session_id, branch_id, fondo, opened_at }, { rpc }) {
    const respuesta = await rpc('abrir_caja', {
      p_session_id: session_id,
      p_branch: branch_id,
      p_fondo: fondo,
      p_opened_at: opened_at,
    })
    // The cashier has another session open already: what was done in this one belongs to that one.
    const abierta = traePista(respuesta.error, 'caja_abierta') && respuesta.error?.details?.trim()
    const { data, ...resto } = abierta ? { data: abierta, error: null, status: 200 } : leer(respuesta, siEsId)
    return { ...resto, data, ...(data && { ids: { [session_id]: data } }) }
  },

  async retiro({ withdrawal_id, session_id, monto, motivo, creado_en }, { rpc }) {
    const respuesta = await rpc('registrar_retiro', {
      p_withdrawal_id: withdrawal_id,
      p_session_id: session_id,
      p_monto: monto,
      p_motivo: motivo,
      p_creado_en: creado_en,
    })
    return leer(respuesta, siEsId)
  },

  async crear_pedido(pedido, momento) {
    const respuesta = await pedir(pedido, null, momento)
    const { data } = respuesta
    return { ...respuesta, ...(data && { ids: { [pedido.order_id]: data.orderId } }) }
  },

  agregar_ronda: (ronda, momento) => pedir(ronda, ronda.order_id, momento),

  async cancelar_item(anulacion, { rpc, enVivo }, op_id) {
    const { item_id, order_id, reason, cantidad, vistos, creado_en } = anulacion
    const p_pin = await revelarPin(anulacion.pin)
    if (p_pin === null) return PIN_OLVIDADO
    const comun = { p_op_id: op_id, p_item_id: item_id, p_pin, p_reason: reason, p_cantidad: cantidad }
    if (enVivo) {
      const { error, status } = await rpc('void_order_item', { ...comun, p_visto: { cantidad: vistos } })
      return { data: error ? null : true, error, status }
    }
    const { data, error, status } = await rpc('void_order_item_offline', {
      ...comun,
      p_client_ts: creado_en,
      p_visto: { pedido: order_id, cantidad: vistos },
    })
    const dicho = (data ?? {}) as { ok?: boolean; error?: string; hint?: PistaDeRechazo }
    if (dicho.ok !== false) return { data: dicho.ok ?? null, error, status }
    return rechazar(dicho.error || 'PIN incorrecto o producto no encontrado', dicho.hint)
  },

  async cobrar(cobro, momento) {
    const { rpc, enVivo, club } = momento
    const respuesta = await conPermiso(cobro.pin_descuento, cobro.branch_id ?? null, momento, () =>
      rpc('cobrar_cuenta', {
        p_order_ids: [...cobro.order_ids],
        p_pagos: cobro.pagos.map((pago) => (enVivo ? { ...pago } : { ...pago, offline: true })),
        p_descuento: cobro.descuento,
        p_descuento_tipo: cobro.descuento_tipo,
        p_propina: cobro.propina,
        p_session_id: cobro.session_id,
        p_clave: cobro.clave,
        p_descuento_motivo: cobro.descuento_motivo,
        p_club: club?.monto ?? 0,
        p_club_autorizacion: club?.autorizacion ?? null,
        ...(!enVivo && { p_paid_at: cobro.paid_at }),
      }),
    )
    const { data, ...resto } = leer(respuesta, (datos) => {
      const hecho = conForma<Omit<CobroHecho, 'cliente'>>(datos)
      return hecho.cobrado === undefined ? null : { ...hecho, cobrado: Number(hecho.cobrado) }
    })
    if (!data) return { ...resto, data }
    const cliente = cobro.cliente
      ? await ligarCliente(cobro.order_ids, cobro.clave, cobro.cliente, rpc)
      : null
    let falta = cliente?.tipo === 'sinRed' ? cliente.mensaje : undefined
    // The sale stands without him. Whoever waits for the answer reads it there.
    if (cliente?.tipo === 'noGuardado' && !enVivo) falta = await avisarSinCliente(cobro, cliente.mensaje, rpc)
    return { ...resto, data: { ...data, cliente }, falta }
  },
}

/** No printer takes longer to fail. */
const LIMITE_DE_IMPRESORA_MS = 90_000

/** Makes an order, or adds a round to the one that is named. */
async function pedir(
  pedido: PedidoEnCola,
  p_order_id: string | null,
  momento: Momento,
): Promise<Respuesta<PedidoHecho>> {
  const { rpc, enVivo } = momento
  // Called printed while it is at a printer that then fails, the round would come out nowhere.
  if (!enVivo) await siLlega(mientrasSale(pedido.batch_id), LIMITE_DE_IMPRESORA_MS)
  if (!enVivo && seImprimioAqui(pedido.batch_id)) {
    // The round's ticket came out of this device's printer: unclaimed, the branch's print station would print it again.
    const { error, status } = await rpc('reclamar_comanda', {
      p_batch: pedido.batch_id,
      // The schema's types know no null for an argument that has to be given.
      p_area: null as never,
      p_branch: pedido.branch_id,
      p_device: pedido.device_id,
      p_ya_impresa: true,
    })
    // On a line that falters the order might get through where this claim did not. Any other failure does not matter: a
    // round printed twice is better than one that does not arrive.
    if (error && status === 0) return { data: null, error, status }
  }
  const respuesta = await conPermiso(pedido.pin_descuento, pedido.branch_id, momento, () =>
    rpc('crear_pedido_local', {
      p_branch_id: pedido.branch_id,
      p_tipo: pedido.tipo,
      p_items: pedido.items.map(({ nombre, precio_cliente, ...renglon }) =>
        enVivo ? renglon : { ...renglon, nombre, precio_cliente },
      ),
      p_clave: pedido.clave,
      p_order_id,
      p_nuevo_order_id: pedido.order_id,
      p_batch_id: pedido.batch_id,
      // Where a round was taken: its order's guests may have moved since, and others sat down there.
      p_table_id: pedido.table_id,
      p_guests: pedido.guests,
      p_notas: pedido.notas,
      p_cliente: pedido.cliente && { ...pedido.cliente },
      p_descuento: pedido.descuento,
      p_descuento_tipo: pedido.descuento_tipo,
      p_descuento_motivo: pedido.descuento_motivo,
      ...(!enVivo && {
        p_offline: true,
        p_creado_en: pedido.creado_en,
        p_envio: pedido.envio,
        p_folio_local: pedido.folio,
        p_device_id: pedido.device_id,
      }),
    }),
  )
  return leer(respuesta, (datos) => {
    const hecho =
      conForma<Partial<Record<'order_id' | 'total' | 'discount_amount' | 'delivery_fee', number | string>>>(
        datos,
      )
    if (typeof hecho.order_id !== 'string') return null
    return {
      orderId: hecho.order_id,
      total: Number(hecho.total ?? 0),
      descuento: Number(hecho.discount_amount ?? 0),
      envio: Number(hecho.delivery_fee ?? 0),
    }
  })
}

/** Tells the managers of a sale whose customer was refused. Gives a reason where that did not reach them. */
async function avisarSinCliente(
  { order_ids, cliente, etiqueta, branch_id }: CobroEnCola,
  motivo: string,
  rpc: LlamadorRpc,
): Promise<string | undefined> {
  const quien = [cliente?.nombre, cliente?.telefono].filter(Boolean).join(', ') || 'que mostró su tarjeta'
  const { error, status } = await rpc('registrar_conflicto_sync', {
    p_op_id: nuevoUuid(),
    p_tipo: 'cliente_de_venta',
    p_payload: { order_ids: [...order_ids], cliente: { ...cliente } },
    p_error: `El cobro ${etiqueta} llegó sin su cliente (${quien}): ${motivo}`,
    p_branch: branch_id ?? '',
  })
  return error && esErrorTransitorio(error, status) ? error.message : undefined
}

/** An answer that says yes and does not hold what its function returns comes from some gateway: it has no data. */
function leer<Datos, Hecho>(
  { data, error, status }: RespuestaDeLlamada<Datos>,
  hecho: (datos: Datos) => Hecho | null,
): RespuestaDeLlamada<Hecho> {
  return { data: error || data === null ? null : hecho(data), error, status }
}

const siEsId = (datos: unknown) => (typeof datos === 'string' ? datos : null)
