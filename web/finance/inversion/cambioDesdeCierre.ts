import { formatearCambio } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

/** By how much the books of a closed month differ today from what it was closed with. */
export interface CambioDesdeCierre {
  readonly venta: number
  readonly utilidad_neta: number
}

/** Null where nothing has changed. */
export function cambioDesdeCierre(
  alCerrar: CambioDesdeCierre,
  hoy: CambioDesdeCierre,
): CambioDesdeCierre | null {
  const venta = redondearCentavos(hoy.venta - alCerrar.venta)
  const utilidad_neta = redondearCentavos(hoy.utilidad_neta - alCerrar.utilidad_neta)
  return venta === 0 && utilidad_neta === 0 ? null : { venta, utilidad_neta }
}

/** "Desde que se cerró cambió: venta +$450.00, ganancia +$450.00." */
export function textoDelCambio({ venta, utilidad_neta }: CambioDesdeCierre): string {
  const partes = [
    venta !== 0 && `venta ${formatearCambio(venta)}`,
    utilidad_neta !== 0 && `ganancia ${formatearCambio(utilidad_neta)}`,
  ]
  return `Desde que se cerró cambió: ${partes.filter(Boolean).join(', ')}.`
}
