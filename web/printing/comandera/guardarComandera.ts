import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { type ErrorDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { AjusteComandera } from '@/printing/comandera/AjusteComandera.ts'
import {
  anchoPapel,
  type FilaAreaConImpresora,
  impresoraDeArea,
} from '@/printing/comandera/normalizarImpresora.ts'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { PUERTO_RAW } from '@/printing/leerDestinoRed.ts'

/** Whether the branch's kitchen works with paper, and its general printer: null leaves it as it is. A refusal is thrown. */
export async function guardarComandera(
  branchId: string,
  usa: boolean | null,
  forma: FormaImpresora | null,
  { general, anchoMm }: Pick<AjusteComandera, 'general' | 'anchoMm'>,
): Promise<void> {
  const { error, status } = await rpcSeguro('guardar_comandera', {
    p_branch: branchId,
    // The schema's types know no null for an argument that has to be given.
    p_usa: usa as boolean,
    ...(forma ? argumentosDeImpresora(forma) : { p_ancho_mm: null as unknown as number }),
    p_leida: { ...(general ?? { anchoMm }) },
  })
  if (error) throw rechazo(error, status)
}

/** The area's own printer, or none, in place of the one that its form has read. A refusal is thrown. */
export async function guardarImpresoraArea(
  areaId: string,
  forma: FormaImpresora,
  leida: FilaAreaConImpresora,
): Promise<void> {
  const { error, status } = await rpcSeguro('guardar_impresora_area', {
    p_area: areaId,
    ...argumentosDeImpresora(forma),
    p_leida: { ...(impresoraDeArea(leida) ?? { anchoMm: anchoPapel(leida.impresora_ancho_mm) }) },
  })
  if (error) throw rechazo(error, status)
}

export async function leerImpresoraArea(areaId: string): Promise<FilaAreaConImpresora> {
  const { data } = await clienteBackend
    .from('work_areas')
    .select('impresora_tipo, impresora_host, impresora_puerto, impresora_nombre, impresora_ancho_mm')
    .eq('id', areaId)
    .abortSignal(limiteDeEspera())
    .single()
    .throwOnError()
  return data
}

/** In words for people, still with the backend's name for the reason. */
const rechazo = (error: ErrorDeLlamada, status: number) =>
  Object.assign(new Error(mensajeDeError({ ...error, status })), { hint: error.hint })

function argumentosDeImpresora({ tipo, host, puerto, nombre, anchoMm }: FormaImpresora) {
  return {
    p_tipo: tipo,
    p_host: tipo === 'red' ? host.trim() : null,
    p_puerto: puerto || PUERTO_RAW,
    p_nombre: tipo === 'local' ? nombre.trim() : null,
    p_ancho_mm: anchoMm,
  }
}
