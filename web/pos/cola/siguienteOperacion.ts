import { porEnviar } from '@/pos/cola/consultasCola.ts'
import { estaBloqueada, porId } from '@/pos/cola/dependencias.ts'
import { ESPERA_BLOQUEO_PIN_MS } from '@/pos/cola/esperas.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

/** In the order in which things happened at the till. */
export function ordenarCola(ops: readonly OperacionCola[]): OperacionCola[] {
  return ops.toSorted((a, b) =>
    a.client_ts === b.client_ts ? a.secuencia - b.secuencia : a.client_ts < b.client_ts ? -1 : 1,
  )
}

interface Siguiente {
  readonly op: OperacionCola | null
  /** Without an operation: when to look again, in milliseconds since 1970. */
  readonly espera: number | null
}

/** What to send now. One that waits for the network holds back all behind it; one in a lockout only itself. */
export function siguienteOperacion(ops: readonly OperacionCola[], ahora: number): Siguiente {
  const operaciones = porId(ops)
  let espera: number | null = null
  for (const op of ordenarCola(ops)) {
    if (!porEnviar(op) || estaBloqueada(op, operaciones)) continue
    if (op.depende_de.some((id) => (operaciones.get(id)?.estado ?? 'hecho') !== 'hecho')) continue
    const momento = op.siguiente_intento ?? 0
    // No wait is that long: the clock was set back since, maybe by hours.
    if (momento <= ahora || momento - ahora > ESPERA_BLOQUEO_PIN_MS) return { op, espera: null }
    if (!op.espera_larga) return { op: null, espera: momento }
    espera = Math.min(espera ?? momento, momento)
  }
  return { op: null, espera }
}
