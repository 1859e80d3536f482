import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { PUERTO_RAW } from '@/printing/leerDestinoRed.ts'

/** Whether the branch's kitchen works with paper, and its general printer: null leaves it as it is. A refusal is thrown. */
export async function guardarComandera(
  branchId: string,
  usa: boolean | null,
  forma: FormaImpresora | null,
): Promise<void> {
  const { error } = await rpcSeguro('guardar_comandera', {
    p_branch: branchId,
    // The schema's types know no null for an argument that has to be given.
    p_usa: usa as boolean,
    ...(forma ? argumentosDeImpresora(forma) : { p_ancho_mm: null as unknown as number }),
  })
  if (error) throw new Error(mensajeDeError(error))
}

/** The area's own printer, or none. A refusal is thrown. */
export async function guardarImpresoraArea(areaId: string, forma: FormaImpresora): Promise<void> {
  const { error } = await rpcSeguro('guardar_impresora_area', {
    p_area: areaId,
    ...argumentosDeImpresora(forma),
  })
  if (error) throw new Error(mensajeDeError(error))
}

function argumentosDeImpresora({ tipo, host, puerto, nombre, anchoMm }: FormaImpresora) {
  return {
    p_tipo: tipo,
    p_host: tipo === 'red' ? host.trim() : null,
    p_puerto: puerto || PUERTO_RAW,
    p_nombre: tipo === 'local' ? nombre.trim() : null,
    p_ancho_mm: anchoMm,
  }
}
