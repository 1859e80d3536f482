import type { SucursalDelSitio } from '@/site/menu/cartaDelSitio.ts'

type Ajustes = NonNullable<SucursalDelSitio['ajustes']>
type AjustesDeEnvio = Partial<
  Pick<Ajustes, 'delivery_enabled' | 'delivery_fee' | 'delivery_min_order' | 'envio_gratis'>
>

/** Whether a branch wants to be known for bringing orders for nothing. */
export function muestraEnvioGratis(ajustes: AjustesDeEnvio | null | undefined): boolean {
  if (!ajustes || ajustes.delivery_enabled === false || Number(ajustes.delivery_fee ?? 0) > 0) return false
  return ajustes.envio_gratis === undefined || ajustes.envio_gratis === true
}

/**
 * The amount from which orders are brought for nothing; null where that is not so. It is said of the branch that the visitor
 * ordered from last. For all others where an order goes decides who brings it: then it must be true of every branch.
 */
export function envioGratisDesde(
  sucursales: readonly SucursalDelSitio[],
  suya: string | null,
): number | null {
  const reparten = sucursales.filter(
    ({ ajustes }) => ajustes && ajustes.web_enabled !== false && ajustes.delivery_enabled !== false,
  )
  const laSuya = reparten.filter(({ id }) => id === suya)
  const cuentan = (laSuya.length > 0 ? laSuya : reparten).map(({ ajustes }) => ajustes)
  if (cuentan.length === 0 || !cuentan.every(muestraEnvioGratis)) return null
  return Math.max(...cuentan.map((ajustes) => Number(ajustes?.delivery_min_order ?? 0)))
}
