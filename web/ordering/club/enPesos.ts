import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

/** An amount of the club, to the cent. */
export const enPesos = (monto: number | null | undefined): string =>
  formatearMoneda(redondearCentavos(Number(monto ?? 0)))
