/*
 * Reads the branch's row and its active areas side by side and joins them into one setting. A
 * complete read also refreshes the copy on this device, which answers when a later read fails.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import type { AjusteComandera } from '@/printing/comandera/AjusteComandera.ts'
import { anchoPapel, impresoraDeArea, normalizarImpresora } from '@/printing/comandera/normalizarImpresora.ts'

/**
 * One signal serves both queries, so this bounds the whole read, not each half.
 */
const LIMITE_MS = 15_000

/**
 * The branch's settings, or those last seen on this device. Were a dead line taken for "prints nothing", a kitchen
 * would wait for tickets that never come. Only a device that has never seen any settings gets the failure.
 */
export async function cargarAjusteComandera(branchId: string): Promise<AjusteComandera> {
  const copia = `comandera:${branchId}`
  try {
    const ajuste = await leerAjuste(branchId)
    // Not awaited: the caller gets the settings without waiting for the copy to be stored.
    void guardarCopia(copia, ajuste)
    return ajuste
  } catch (causa) {
    const ultimo = await leerCopia<AjusteComandera>(copia)
    if (ultimo) return ultimo
    throw causa
  }
}

async function leerAjuste(branchId: string): Promise<AjusteComandera> {
  const limite = AbortSignal.timeout(LIMITE_MS)
  const [{ data: fila, error: sinAjustes }, { data: areas, error: sinAreas }] = await Promise.all([
    clienteBackend
      .from('business_settings')
      .select(
        'usa_comandera, comandera_ancho_mm, comandera_tipo, comandera_host, comandera_puerto, comandera_nombre',
      )
      .eq('branch_id', branchId)
      .abortSignal(limite)
      .maybeSingle(),
    clienteBackend
      .from('work_areas')
      .select(
        'id, name, is_active, impresora_tipo, impresora_host, impresora_puerto, impresora_nombre, impresora_ancho_mm',
      )
      .eq('branch_id', branchId)
      .eq('is_active', true)
      .order('name')
      .abortSignal(limite),
  ])
  // One failed half fails the whole. Settings without their areas would send every dish to the
  // general printer, and would replace a good copy too.
  const error = sinAjustes ?? sinAreas
  if (error) throw error
  // A branch without a row is no failure: it gives `usa` null, 80 mm and no general printer. The
  // general printer takes its width from here, whereas each area has its own.
  const anchoMm = anchoPapel(fila?.comandera_ancho_mm)
  return {
    usa: fila?.usa_comandera ?? null,
    anchoMm,
    general: normalizarImpresora({
      tipo: fila?.comandera_tipo ?? null,
      host: fila?.comandera_host ?? null,
      puerto: fila?.comandera_puerto ?? null,
      nombre: fila?.comandera_nombre ?? null,
      ancho: anchoMm,
    }),
    areas: (areas ?? []).map((area) => ({
      id: area.id,
      nombre: area.name,
      impresora: impresoraDeArea(area),
    })),
  }
}
