import { conectarQz, conexionQz } from '@/printing/transporte/conexionImpresion.ts'
import { puenteImpresion } from '@/printing/transporte/puenteCaja.ts'

/** Names of the printers installed on this computer; none when they cannot be had. */
export async function listarImpresoras(): Promise<string[]> {
  try {
    const puente = puenteImpresion()
    if (puente) return await puente.impresoras()
    if (!(await conectarQz())) return []
    const halladas = await (await conexionQz()).llamar('printers.find', {})
    return [halladas].flat().filter((nombre) => typeof nombre === 'string')
  } catch (causa) {
    console.warn('Failed to list printers:', causa)
    return []
  }
}
