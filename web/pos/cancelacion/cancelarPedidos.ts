import type { ErrorDeLlamada } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { esCambio } from '@/core/pedidos/useLoVisto.tsx'
import { decideSolo, mensajeDePin } from '@/pos/cancelacion/pinDeEncargado.ts'
import type { LlamadorRpc } from '@/pos/cola/llamarComo.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'

export interface PedidoACancelar {
  readonly id: string
  /** Paid on the public site: the money has to go back. */
  readonly paidOnline: boolean
  readonly branchId: string | null
  /** As the person saw it: after discounts, with so many pieces, and perhaps at the customer's door. */
  readonly total: number
  readonly piezas: number
  readonly entregado: boolean
}

interface Autorizacion {
  readonly role: string | null
  readonly pin: string
  readonly branchId: string | null
}

interface Cancelacion {
  readonly cancelados: readonly string[]
  /** Why an order could not be cancelled; null when all were. */
  readonly error: string | null
  readonly errorPin: boolean
  /** The order that did not go is no longer what the person saw. */
  readonly cambio?: true
}

/** A cashier cancels alone what nobody has paid yet. */
export function requierePinCancelacion(role: string | null, paidOnline: boolean): boolean {
  return !decideSolo(role) && (role !== 'cajero' || paidOnline)
}

export function mensajePinCancelacion(rechazo: ErrorDeLlamada): string {
  return traePista(rechazo, 'muchos_intentos')
    ? rechazo.message.trim()
    : mensajeDePin(rechazo, 'No se pudo validar el PIN')
}

/** Cancels one order after the other and stops at the first that does not go. */
export async function cancelarPedidos(
  pedidos: readonly PedidoACancelar[],
  motivo: string,
  { role, pin, branchId }: Autorizacion,
  rpc: LlamadorRpc,
): Promise<Cancelacion> {
  const cancelados: string[] = []
  const parar = (error: string, errorPin = false): Cancelacion => ({ cancelados, error, errorPin })
  if (!motivo.trim()) return parar('Escribe el motivo de la cancelación')
  if (pedidos.length === 0) return parar('Elige al menos un pedido')

  for (const pedido of pedidos) {
    if (requierePinCancelacion(role, pedido.paidOnline)) {
      if (!pin.trim()) return parar('Escribe el PIN de cancelación', true)
      // The PIN is checked for each order, since a right one allows one cancellation.
      const { data, error } = await rpc('check_void_pin', {
        p_pin: pin.trim(),
        p_branch: pedido.branchId ?? branchId,
      })
      if (error) return parar(mensajePinCancelacion(error), true)
      if (data !== true) return parar('PIN incorrecto', true)
    }
    const { id, total, piezas, entregado } = pedido
    const { error, status } = await rpc('cancelar_pedido', {
      p_order_id: id,
      p_motivo: motivo,
      p_visto: { total, piezas, entregado },
    })
    if (esCambio(error)) return { ...parar(error?.message ?? ''), cambio: true }
    if (error) {
      return parar(
        esErrorTransitorio(error, status)
          ? 'No hubo respuesta: quizá ya se canceló. Intenta de nuevo, no se cancela dos veces.'
          : error.message.trim() || 'No se pudo cancelar el pedido',
      )
    }
    cancelados.push(pedido.id)
  }
  return { cancelados, error: null, errorPin: false }
}
