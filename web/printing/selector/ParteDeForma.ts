import type { FormaImpresora } from '@/printing/FormaImpresora.ts'

/** One part of the printer's form: what it shows, and what changes in it. */
export interface ParteDeForma {
  readonly idBase: string
  readonly valor: FormaImpresora
  readonly onCambio: (cambio: Partial<FormaImpresora>) => void
}
