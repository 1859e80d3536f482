import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { estacionEnLinea } from '@/printing/comandera/estacionesComandera.ts'

/** What to tell whoever has just sent an order when no till is there to print it; null when all is well. */
export async function avisoComanderaApagada(
  branchId: string | null | undefined,
  usaComandera: boolean | null | undefined,
): Promise<string | null> {
  if (!branchId || usaComandera !== true) return null
  try {
    const { data, error } = await clienteBackend
      .from('comandera_estaciones')
      .select('visto_en')
      .eq('branch_id', branchId)
      .order('visto_en', { ascending: false })
      .limit(1)
      .maybeSingle()
    // Without an answer nobody knows whether a till prints, so nobody is alarmed.
    if (error || (data && estacionEnLinea(data))) return null
  } catch {
    return null
  }
  return 'La comandera no está encendida: abre la app Tavrix Caja (o QZ Tray) con la impresora de cocina elegida, o avisa a cocina.'
}
