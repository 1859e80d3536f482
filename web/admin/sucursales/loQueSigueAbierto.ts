import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'

/** Paid on the site and not handed over: nobody would make it any more. */
interface PedidoPagado {
  readonly id: string
  readonly numero: string | null
  readonly nombre: string | null
  readonly total: number
}

export interface LoQueSigueAbierto {
  readonly cajas: number
  readonly cuentas: number
  readonly pagados: readonly PedidoPagado[]
  /** How many people work in no other open branch. */
  readonly sin_sucursal: number
  readonly sitio_sin_pedidos: boolean
}

/** What a branch that closes now leaves behind. It throws when that cannot be read: a guest may be waiting. */
export async function loQueSigueAbierto(sucursal: string): Promise<LoQueSigueAbierto> {
  const { data } = await clienteBackend
    .rpc('lo_que_deja_sucursal', { p_branch: sucursal })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return conForma<LoQueSigueAbierto>(data)
}

/**
 * The same in lines for whoever closes it. It only tells: refused, a drawer that its cashier never counted would keep the
 * branch open for good.
 */
export function renglonesDeLoAbierto(queda: LoQueSigueAbierto): string[] {
  return [
    queda.cajas > 0 && `Cajas abiertas: ${queda.cajas}`,
    queda.cuentas > 0 && `Cuentas sin cobrar: ${queda.cuentas}`,
    ...queda.pagados.map(
      ({ numero, nombre, total }) =>
        `Pedido ya pagado ${[numero && `#${numero}`, nombre, formatearMoneda(total)].filter(Boolean).join(' · ')}: se cancela y su dinero regresa a la tarjeta`,
    ),
    queda.sin_sucursal > 0 &&
      `Personas que se quedan sin sucursal: ${queda.sin_sucursal}. Dales otra en Colaboradores`,
    queda.sitio_sin_pedidos &&
      'El sitio deja de recibir pedidos: ninguna otra sucursal los tiene encendidos en Configuración',
  ].filter((renglon) => renglon !== false)
}

/**
 * Gives the guests of a branch that has closed their money back, also those who paid while it was being closed. Null once all
 * of it is on its way, else why not.
 */
export async function cancelarPagados(sucursal: string): Promise<unknown> {
  try {
    for (const { id, total } of (await loQueSigueAbierto(sucursal)).pagados) {
      await clienteBackend
        .rpc('cancelar_pedido', { p_order_id: id, p_motivo: 'La sucursal cerró', p_visto: { total } })
        .abortSignal(limiteDeEspera())
        .throwOnError()
    }
    return null
  } catch (causa) {
    return causa
  }
}
