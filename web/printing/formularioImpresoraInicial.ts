import { impresoraDeDestino, impresoraEditable } from '@/printing/comandera/impresoraConfig.ts'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'

/** The printer form as it starts from a destination that this device has kept. */
export function formularioImpresoraInicial(destino: string | null): FormaImpresora {
  return impresoraEditable(impresoraDeDestino(destino, 80), 80)
}
