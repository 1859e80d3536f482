import type { Fila } from '@/core/backend/Fila.ts'

export type AjustesDeEnvio = Partial<
  Pick<Fila<'business_settings'>, 'delivery_enabled' | 'delivery_fee' | 'delivery_min_order' | 'envio_gratis'>
>

/** Whether a branch wants to be known for bringing orders for nothing. */
export function muestraEnvioGratis(ajustes: AjustesDeEnvio | null | undefined): boolean {
  if (!ajustes || ajustes.delivery_enabled === false || Number(ajustes.delivery_fee ?? 0) > 0) return false
  return ajustes.envio_gratis === undefined || ajustes.envio_gratis === true
}
