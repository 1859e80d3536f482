import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'

/** Ordered from outside and not on its way: nobody would make it any more. */
interface PedidoEsperado {
  readonly id: string
  readonly numero: string | null
  readonly nombre: string | null
  readonly telefono: string | null
  readonly total: number
}

interface LoQueSigueAbierto {
  readonly cajas: number
  /** How many shipments of the warehouse nobody has received yet. */
  readonly envios: number
  readonly cuentas: number
  readonly pagados: readonly PedidoEsperado[]
  readonly por_pagar: readonly PedidoEsperado[]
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
    queda.envios > 0 && `Envíos de bodega por recibir: ${queda.envios}. Recíbelos, o cancélalos en Bodega`,
    ...queda.pagados.map(
      (pedido) => `Pedido ya pagado ${deQuien(pedido)}: se cancela y su dinero regresa a la tarjeta`,
    ),
    ...queda.por_pagar.map((pedido) => `Pedido sin pagar ${deQuien(pedido)}: se cancela. Avísale`),
    queda.sin_sucursal > 0 &&
      `Personas que se quedan sin sucursal: ${queda.sin_sucursal}. Dales otra en Colaboradores`,
    queda.sitio_sin_pedidos &&
      'El sitio deja de recibir pedidos: ninguna otra sucursal los tiene encendidos en Configuración',
  ].filter((renglon) => renglon !== false)
}

function deQuien({ numero, nombre, telefono, total }: PedidoEsperado): string {
  return [folioCorto(numero), nombre, formatearTelefono(telefono), formatearMoneda(total)]
    .filter(Boolean)
    .join(' · ')
}

/** Whom to tell, and why not all could be cancelled; null where nothing was in the way. */
interface Cancelados {
  readonly avisar: readonly string[]
  readonly fallo: unknown
}

/**
 * Cancels what guests wait for in a branch that has closed, also what came while it was being closed: who has paid gets his
 * money back. All of them still expect their dinner.
 */
export async function cancelarEsperados(sucursal: string): Promise<Cancelados> {
  const avisar: string[] = []
  try {
    const { pagados, por_pagar } = await loQueSigueAbierto(sucursal)
    for (const pedido of [...pagados, ...por_pagar]) {
      await clienteBackend
        .rpc('cancelar_pedido', {
          p_order_id: pedido.id,
          p_motivo: 'La sucursal cerró',
          p_visto: { total: pedido.total },
        })
        .abortSignal(limiteDeEspera())
        .throwOnError()
      avisar.push(deQuien(pedido))
    }
    return { avisar, fallo: null }
  } catch (fallo) {
    return { avisar, fallo }
  }
}
