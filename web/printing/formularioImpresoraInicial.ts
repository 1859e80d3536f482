import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { leerDestinoRed, PUERTO_RAW } from '@/printing/leerDestinoRed.ts'

/** The printer form as it starts from a destination that this device has kept. */
export function formularioImpresoraInicial(destino: string | null | undefined): FormaImpresora {
  const red = leerDestinoRed(destino)
  return {
    tipo: red ? 'red' : destino ? 'local' : null,
    host: red?.host ?? '',
    puerto: red?.port ?? PUERTO_RAW,
    nombre: red ? '' : (destino ?? ''),
    anchoMm: 80,
  }
}
