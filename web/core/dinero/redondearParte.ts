import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { hayCentavos } from '@/ui/importe.ts'

/**
 * What a percentage or a share of an amount comes to: as many decimals as people pay with. Half a Chilean peso could neither be
 * handed over nor counted in a drawer. The backend has the same in `privado.redondear_centavos`.
 */
export function redondearParte(valor: number): number {
  return hayCentavos()
    ? redondearCentavos(valor)
    : redondearCentavos(Math.floor(valor + Number.EPSILON + 0.5))
}
