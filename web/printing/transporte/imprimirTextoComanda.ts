import { codificarCp858 } from '@/printing/escpos/codificarCp858.ts'
import { leerDestinoRed, PREFIJO_RED } from '@/printing/leerDestinoRed.ts'
import { conexionQz } from '@/printing/transporte/conexionImpresion.ts'
import { imprimirPorPuente, imprimirPorQz } from '@/printing/transporte/imprimirBytes.ts'
import { REVISA_LA_RED } from '@/printing/transporte/mensajeErrorImpresion.ts'

/** Sends a text with the printer's commands in it. */
export async function imprimirTextoComanda(destino: string, texto: string): Promise<void> {
  const red = leerDestinoRed(destino)
  if (!red && destino.startsWith(PREFIJO_RED)) throw new Error('La impresora de red no tiene una IP válida.')
  if (await imprimirPorPuente(destino, codificarCp858(texto))) return
  // Connects before the `try`: where QZ Tray is missing, the message must not blame the printer.
  await conexionQz()
  try {
    await imprimirPorQz(destino, { flavor: 'plain', data: texto }, { encoding: 'CP858' })
  } catch (causa) {
    if (!red) throw causa
    const detalle = causa instanceof Error && causa.message ? ` (${causa.message})` : ''
    throw new Error(`La comandera ${red.host}:${red.port} no contesta. ${REVISA_LA_RED}${detalle}`)
  }
}
