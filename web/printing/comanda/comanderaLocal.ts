/*
 * Keeps one JSON record per branch in the device's memory. Reading looks under the current branch
 * only, so a record saved for another one stays unseen until that branch is current.
 */
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { claveDeSucursal } from '@/printing/claveDeSucursal.ts'
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'

// The branch's general kitchen printer as this device last knew it: what is sold without network prints there.

interface ComanderaGuardada {
  readonly destino: string | null
  readonly anchoMm: AnchoPapel
}

const CLAVE = 'comandera-general'

/**
 * Left out, `sucursal` means the current branch; an explicit null writes the key without a branch.
 */
export function guardarComanderaLocal(
  destino: string | null,
  anchoMm: AnchoPapel,
  sucursal?: string | null,
): void {
  recordar(claveDeSucursal(CLAVE, sucursal), JSON.stringify({ destino, anchoMm } satisfies ComanderaGuardada))
}

export function leerComanderaLocal(): { readonly destino: string | null; readonly anchoLinea: number } {
  const guardada = recordadoJson(claveDeSucursal(CLAVE)) as Partial<ComanderaGuardada> | null
  // The stored record may be absent or incomplete: no usable destination gives null, and no width
  // counts as 58 mm.
  return {
    destino: typeof guardada?.destino === 'string' ? guardada.destino || null : null,
    anchoLinea: columnasDe(guardada?.anchoMm ?? 58),
  }
}
