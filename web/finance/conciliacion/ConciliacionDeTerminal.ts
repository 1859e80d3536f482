import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

export interface DiaDeTerminal {
  readonly dia: string
  /** What the terminals charged, and in how many charges. */
  readonly terminal: number
  readonly terminal_n: number
  /** What the tills recorded as paid by card, and of how many accounts. */
  readonly pos: number
  readonly pos_n: number
  readonly propinas: number
  readonly comision: number
  /** How many charges have no account, and the other way round. */
  readonly sin_pedido: number
  readonly sin_cobro: number
}

export interface CobroSinPedido {
  readonly id: string
  readonly monto: number
  readonly fecha: string
  readonly tipo: string | null
  readonly marca: string | null
  readonly revisado: boolean
  readonly nota: string | null
}

export interface ConciliacionDeTerminal {
  /** Accounts are compared up to here: what was charged later has not been read. */
  readonly ultima_sync: string | null
  /** Whether the restaurant's account with the terminals' service is connected. */
  readonly conectada: boolean
  /** Terminals that charged something and are no branch's: their commission lowers nobody's profit. */
  readonly sin_sucursal: readonly string[]
  readonly dias: readonly DiaDeTerminal[]
  readonly sin_pedido: readonly CobroSinPedido[]
  readonly sin_cobro: readonly {
    readonly paid_at: string
    readonly pedidos: string
    readonly monto: number
  }[]
  readonly propinas: readonly {
    readonly id: string
    readonly fecha: string
    readonly cuenta: number
    readonly propina: number
  }[]
}

export async function leerConciliacionTerminal(
  p_desde: string,
  p_hasta: string,
): Promise<ConciliacionDeTerminal> {
  const { data } = await clienteBackend
    .rpc('conciliacion_terminal', { p_desde, p_hasta })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return conForma<ConciliacionDeTerminal>(data)
}

/** Amounts to the cent, however many are added up. */
export const sumarMontos = <Cosa>(cosas: readonly Cosa[], monto: (cosa: Cosa) => number | string): number =>
  redondearCentavos(cosas.reduce((suma, cosa) => suma + (Number(monto(cosa)) || 0), 0))

export function totalesDeTerminal({ dias, sin_pedido }: Pick<ConciliacionDeTerminal, 'dias' | 'sin_pedido'>) {
  const porRevisar = sin_pedido.filter(({ revisado }) => !revisado)
  return {
    terminal: sumarMontos(dias, (dia) => dia.terminal),
    pos: sumarMontos(dias, (dia) => dia.pos),
    propinas: sumarMontos(dias, (dia) => dia.propinas),
    comision: sumarMontos(dias, (dia) => dia.comision),
    porRevisar: porRevisar.length,
    montoPorRevisar: sumarMontos(porRevisar, ({ monto }) => monto),
  }
}

/** Which of the two counted more; cents are nobody's fault. */
export function lectura(diferencia: number): 'igual' | 'masEnTerminal' | 'masEnPos' {
  if (Math.abs(diferencia) < 1) return 'igual'
  return diferencia > 0 ? 'masEnTerminal' : 'masEnPos'
}
