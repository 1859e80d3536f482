import type { Database } from '@/core/backend/esquema.ts'
import { type ErrorDeLlamada, type RespuestaDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { type PinProtegido, revelarPin } from '@/core/local/pinProtegido.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { VECES_QUE_SE_MUESTRA } from '@/pos/cancelacion/mostrandoPin.ts'
import { ligarCliente } from '@/pos/cobro/ligarCliente.ts'
import type { ResultadoEnvio } from '@/pos/cola/emisor.ts'
import { ESPERA_BLOQUEO_PIN_MS } from '@/pos/cola/esperas.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import type { CobroEnCola, OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'
import { comandaSinPapel } from '@/printing/estacion/rondasDeEsteEquipo.ts'

const SIN_DATOS: ResultadoEnvio = { tipo: 'red', error: 'El servidor no contestó' }

/** The PIN went with the last tab that knew it: it is asked for as if it had been wrong. */
const PIN_OLVIDADO: ResultadoEnvio = {
  tipo: 'rechazo',
  error: 'Este equipo ya no tiene el PIN: escríbelo de nuevo',
  pista: 'pin_equivocado',
}

/**
 * Carries out one operation at the backend. It counts as done only with the data that its call returns: whatever answers
 * without them is not the backend, and the operation would be nowhere.
 */
export async function enviarOperacion(
  op: OperacionCola,
  rpc: LlamadorRpc = rpcSeguro,
): Promise<ResultadoEnvio> {
  switch (op.tipo) {
    case 'abrir_caja': {
      const { session_id, branch_id, fondo, opened_at } = op.payload
      const respuesta = await rpc('abrir_caja', {
        p_session_id: session_id,
        p_branch: branch_id,
        p_fondo: fondo,
        p_opened_at: opened_at,
      })
      // The cashier has another session open already: what was done in this one belongs to that one.
      const abierta = traePista(respuesta.error, 'caja_abierta') && respuesta.error?.details?.trim()
      if (abierta) return { tipo: 'ok', ids: { [session_id]: abierta } }
      return leerFalla(respuesta) ?? aceptada(session_id, respuesta.data)
    }
    case 'crear_pedido':
    case 'agregar_ronda': {
      const { batch_id, branch_id, device_id, pin_descuento, order_id } = op.payload
      if (!op.payload.imprime_sucursal && !comandaSinPapel(batch_id)) {
        // The round's ticket came out of this device's printer: unclaimed, the branch's print station would print it
        // again.
        const { error, status } = await rpc('reclamar_comanda', {
          p_batch: batch_id,
          // The schema's types know no null for an argument that has to be given.
          p_area: null as never,
          p_branch: branch_id,
          p_device: device_id,
          p_ya_impresa: true,
        })
        // On a line that falters the order might get through where this claim did not. Any other failure does not
        // matter: a round printed twice is better than one that does not arrive.
        if (error && status === 0) return { tipo: 'red', error: error.message }
      }
      return conPinDescuento(pin_descuento, branch_id, rpc, async () => {
        const respuesta = await rpc('crear_pedido_local', argumentosPedido(op.tipo, op.payload))
        const { order_id: asignado } = (respuesta.data ?? {}) as { order_id?: unknown }
        const resultado = leerFalla(respuesta) ?? aceptada(order_id, asignado)
        return op.tipo === 'agregar_ronda' && resultado.tipo === 'ok' ? { tipo: 'ok' } : resultado
      })
    }
    case 'cobrar': {
      const { payload } = op
      return conPinDescuento(payload.pin_descuento, payload.branch_id ?? null, rpc, async () => {
        const respuesta = await rpc('cobrar_cuenta', {
          p_order_ids: [...payload.order_ids],
          p_pagos: payload.pagos.map((pago) => ({ ...pago })),
          p_descuento: payload.descuento,
          p_descuento_tipo: payload.descuento_tipo,
          p_propina: payload.propina,
          p_session_id: payload.session_id,
          p_clave: payload.clave,
          p_descuento_motivo: payload.descuento_motivo,
          p_club: 0,
          p_club_autorizacion: null,
          p_paid_at: payload.paid_at,
        })
        const { cobrado } = (respuesta.data ?? {}) as { cobrado?: number }
        return leerFalla(respuesta) ?? (cobrado === undefined ? SIN_DATOS : ponerCliente(payload, rpc))
      })
    }
    case 'cancelar_item': {
      const { item_id, order_id, pin, reason, cantidad, vistos, creado_en } = op.payload
      const texto = await revelarPin(pin)
      if (texto === null) return PIN_OLVIDADO
      const respuesta = await rpc('void_order_item_offline', {
        p_op_id: op.op_id,
        p_item_id: item_id,
        p_pin: texto,
        p_reason: reason,
        p_cantidad: cantidad,
        p_client_ts: creado_en,
        p_visto: { pedido: order_id, cantidad: vistos },
      })
      const falla = leerBloqueo(respuesta.error) ?? leerFalla(respuesta)
      if (falla) return falla
      const { ok, error, hint } = (respuesta.data ?? {}) as { ok?: boolean; error?: string; hint?: string }
      if (ok === undefined) return SIN_DATOS
      if (ok) return { tipo: 'ok' }
      return { tipo: 'rechazo', error: error || 'PIN incorrecto o producto no encontrado', pista: hint }
    }
    case 'retiro': {
      const { withdrawal_id, session_id, monto, motivo, creado_en } = op.payload
      const respuesta = await rpc('registrar_retiro', {
        p_withdrawal_id: withdrawal_id,
        p_session_id: session_id,
        p_monto: monto,
        p_motivo: motivo,
        p_creado_en: creado_en,
      })
      return leerFalla(respuesta) ?? aceptada(withdrawal_id, respuesta.data)
    }
    default: {
      // The type is unknown: another version of the client has left the operation in the store.
      const { tipo } = op as { tipo: string }
      return { tipo: 'rechazo', error: `Operación desconocida: ${tipo}` }
    }
  }
}

/** Gives a sale that has arrived its customer. It is no reason to refuse the sale, so a refusal goes to the managers. */
async function ponerCliente(
  { cliente, order_ids, clave, branch_id, etiqueta }: CobroEnCola,
  rpc: LlamadorRpc,
): Promise<ResultadoEnvio> {
  if (!cliente) return { tipo: 'ok' }
  const ligado = await ligarCliente(order_ids, clave, cliente, rpc)
  if (ligado.tipo === 'sinRed') return { tipo: 'red', error: ligado.mensaje }
  if (ligado.tipo === 'noGuardado') {
    const quien = [cliente.nombre, cliente.telefono].filter(Boolean).join(', ') || 'que mostró su tarjeta'
    const { error, status } = await rpc('registrar_conflicto_sync', {
      p_op_id: nuevoUuid(),
      p_tipo: 'cliente_de_venta',
      p_payload: { order_ids: [...order_ids], cliente: { ...cliente } },
      p_error: `El cobro ${etiqueta} llegó sin su cliente (${quien}): ${ligado.mensaje}`,
      p_branch: branch_id ?? '',
    })
    if (error && esErrorTransitorio(error, status)) return { tipo: 'red', error: error.message }
  }
  return { tipo: 'ok' }
}

/**
 * Sends a discounted sale after checking its PIN, and checks the PIN again when another sale has used up what it
 * allowed.
 */
async function conPinDescuento(
  pin: PinProtegido | undefined,
  branchId: string | null,
  rpc: LlamadorRpc,
  enviar: () => Promise<ResultadoEnvio>,
  vez = 1,
): Promise<ResultadoEnvio> {
  const falla = await validarPinDescuento(pin, branchId, rpc)
  if (falla) return falla
  const resultado = await enviar()
  const { error, pista } = resultado.tipo === 'rechazo' ? resultado : {}
  const gastado = pin && traePista({ message: error, hint: pista }, 'pide_encargado')
  return gastado && vez < VECES_QUE_SE_MUESTRA
    ? conPinDescuento(pin, branchId, rpc, enviar, vez + 1)
    : resultado
}

/** Null when the discount may be given: it has no PIN, or the branch's. */
export async function validarPinDescuento(
  pin: PinProtegido | undefined,
  branchId: string | null,
  rpc: LlamadorRpc,
): Promise<ResultadoEnvio | null> {
  if (!pin) return null
  const texto = await revelarPin(pin)
  if (texto === null) return PIN_OLVIDADO
  const respuesta = await rpc('check_void_pin', { p_pin: texto, p_branch: branchId })
  const falla =
    leerBloqueo(respuesta.error) ?? leerFalla(respuesta, 'No se pudo validar el PIN del descuento')
  if (falla || respuesta.data === true) return falla
  if (typeof respuesta.data !== 'boolean') return SIN_DATOS
  return {
    tipo: 'rechazo',
    error: 'PIN incorrecto: el descuento no quedó autorizado',
    pista: 'pin_equivocado',
  }
}

function leerFalla(
  { error, status }: RespuestaDeLlamada<unknown>,
  respaldo = 'Error del servidor',
): ResultadoEnvio | null {
  if (!error) return null
  const mensaje = error.message || respaldo
  return esErrorTransitorio(error, status)
    ? { tipo: 'red', error: mensaje }
    : { tipo: 'rechazo', error: mensaje, pista: error.hint }
}

function leerBloqueo(error: ErrorDeLlamada | null): ResultadoEnvio | null {
  if (!error || !traePista(error, 'muchos_intentos')) return null
  return { tipo: 'esperar', error: error.message, esperaMs: ESPERA_BLOQUEO_PIN_MS }
}

function aceptada(idPropio: string, asignado: unknown): ResultadoEnvio {
  return typeof asignado === 'string' ? { tipo: 'ok', ids: { [idPropio]: asignado } } : SIN_DATOS
}

function argumentosPedido(
  tipo: 'crear_pedido' | 'agregar_ronda',
  pedido: PedidoEnCola,
): Database['public']['Functions']['crear_pedido_local']['Args'] {
  const nuevo = tipo === 'crear_pedido'
  const soloNuevo = <Valor>(valor: Valor) => (nuevo ? valor : null)
  return {
    p_branch_id: pedido.branch_id,
    p_tipo: pedido.tipo,
    p_items: pedido.items.map((renglon) => ({ ...renglon })),
    p_clave: pedido.clave,
    // Where a round was taken: its order's guests may have moved since, and others sat down there.
    p_table_id: pedido.table_id,
    p_order_id: nuevo ? null : pedido.order_id,
    p_guests: soloNuevo(pedido.guests),
    p_notas: soloNuevo(pedido.notas),
    p_cliente: soloNuevo(pedido.cliente && { ...pedido.cliente }),
    p_envio: soloNuevo(pedido.tipo === 'domicilio' ? pedido.envio : null),
    p_descuento: nuevo ? pedido.descuento : 0,
    p_descuento_tipo: soloNuevo(pedido.descuento_tipo),
    p_descuento_motivo: soloNuevo(pedido.descuento_motivo),
    p_nuevo_order_id: soloNuevo(pedido.order_id),
    p_batch_id: pedido.batch_id,
    p_creado_en: pedido.creado_en,
    p_folio_local: soloNuevo(pedido.folio),
    p_device_id: pedido.device_id,
    p_offline: true,
  }
}
