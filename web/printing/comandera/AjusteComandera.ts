import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'

export interface AreaConImpresora {
  readonly id: string
  readonly nombre: string
  /** Null: the area's tickets come out of the branch's general printer. */
  readonly impresora: ImpresoraConfig | null
}

/** How a branch's kitchen gets its tickets on paper. */
export interface AjusteComandera {
  /** Whether the kitchen works with paper; null while nobody has chosen. */
  readonly usa: boolean | null
  readonly anchoMm: AnchoPapel
  /** The printer for dishes without an area, and for areas without a printer. */
  readonly general: ImpresoraConfig | null
  /** Sorted by name. */
  readonly areas: readonly AreaConImpresora[]
}
