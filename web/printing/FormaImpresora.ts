import type { AnchoPapel } from '@/printing/DisenoTicket.ts'

/** A printer while somebody chooses it: what was typed for the other kind stays. */
export interface FormaImpresora {
  readonly tipo: 'red' | 'local' | null
  readonly host: string
  /** 0 while the field is empty. */
  readonly puerto: number
  readonly nombre: string
  readonly anchoMm: AnchoPapel
}
