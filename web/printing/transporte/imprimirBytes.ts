import { leerDestinoRed } from '@/printing/leerDestinoRed.ts'
import { conexionQz } from '@/printing/transporte/conexionImpresion.ts'
import { mensajeErrorImpresion } from '@/printing/transporte/mensajeErrorImpresion.ts'
import { puenteImpresion } from '@/printing/transporte/puenteCaja.ts'

type DatoQz =
  { readonly flavor: 'base64'; readonly data: string } | { readonly flavor: 'plain'; readonly data: string }

/** Sends bytes to a printer as they are. */
export async function imprimirBytes(destino: string, datos: Uint8Array): Promise<void> {
  const enviado = await imprimirPorPuente(destino, datos)
  if (!enviado) await imprimirPorQz(destino, { flavor: 'base64', data: enBase64(datos) })
}

/** Prints through the cash-register app; false, with nothing printed, where there is no app that prints. */
export async function imprimirPorPuente(destino: string, datos: Uint8Array): Promise<boolean> {
  const puente = puenteImpresion()
  if (!puente) return false
  try {
    await puente.imprimir(destino, datos)
  } catch (causa) {
    throw new Error(mensajeErrorImpresion(causa), { cause: causa })
  }
  return true
}

export async function imprimirPorQz(destino: string, dato: DatoQz, options: object = {}): Promise<void> {
  const conexion = await conexionQz()
  await conexion.llamar('print', {
    printer: leerDestinoRed(destino) ?? { name: destino },
    options,
    data: [{ type: 'raw', format: 'command', ...dato }],
  })
}

/** No more bytes at once than every browser takes as arguments of one call. */
const TRAMO = 0x8000

function enBase64(datos: Uint8Array): string {
  let texto = ''
  for (let i = 0; i < datos.length; i += TRAMO) {
    texto += String.fromCharCode(...datos.subarray(i, i + TRAMO))
  }
  return btoa(texto)
}
