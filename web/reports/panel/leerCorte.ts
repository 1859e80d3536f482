import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { comoEnMexico } from '@/core/empresa/empresaActual.ts'

/** A smaller difference at a closing is change that went astray. In Mexican pesos. */
const DIFERENCIA_QUE_IMPORTA = 50
/** Closings so close to the last one are of the same day, or of an evening that the owner has slept through. */
const DE_LA_MISMA_JORNADA_MS = 20 * 60 * 60_000

export interface Corte {
  readonly discrepancy: number | null
  readonly closed_at: string | null
  readonly esUltimo: boolean
}

/**
 * Of a branch's last closings the one that was furthest from what its drawer should hold. Not just the last: behind a till that
 * closes to the cent nobody would read of what the one before it lacked.
 */
export async function leerCorte(sucursal: string): Promise<Corte | null> {
  const { data } = await clienteBackend
    .from('cash_register_sessions')
    .select('discrepancy, closed_at')
    .eq('branch_id', sucursal)
    .eq('status', 'closed')
    .order('closed_at', { ascending: false })
    .limit(20)
    .throwOnError()
  return elegirCorte(data)
}

/** Of closings, the latest first. */
export function elegirCorte(cortes: readonly Omit<Corte, 'esUltimo'>[]): Corte | null {
  const [ultimo] = cortes
  if (!ultimo) return null
  const desde = Date.parse(ultimo.closed_at ?? '') - DE_LA_MISMA_JORNADA_MS
  const peor = cortes
    .filter(({ closed_at }) => Date.parse(closed_at ?? '') > desde)
    .reduce((uno, otro) => (diferenciaDe(otro) > diferenciaDe(uno) ? otro : uno), ultimo)
  return { ...peor, esUltimo: peor === ultimo }
}

const diferenciaDe = ({ discrepancy }: Pick<Corte, 'discrepancy'>) => Math.abs(discrepancy ?? 0)

export const difiere = (corte: Corte | null): corte is Corte =>
  corte !== null && diferenciaDe(corte) >= comoEnMexico(DIFERENCIA_QUE_IMPORTA)
