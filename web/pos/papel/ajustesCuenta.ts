/*
 * Works out the lines that lead from an account's products to the amount owed, for the bill and
 * the printed ticket alike. Each amount is rounded to cents before it is used, so the printed
 * lines add up to the printed total.
 */
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { ImportesCuenta } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

interface Ajuste {
  readonly etiqueta: string
  readonly monto: number
}

interface AjustesCuenta {
  /** What leads from the products to the total; none where the two are the same. */
  readonly lineas: readonly Ajuste[]
  readonly total: number
}

export function ajustesCuenta(
  { totalAmount, deliveryFeeTotal }: Pick<CuentaAbierta, 'totalAmount' | 'deliveryFeeTotal'>,
  importes: ImportesCuenta,
): AjustesCuenta {
  const envio = redondearCentavos(deliveryFeeTotal)
  const descuento = redondearCentavos(importes.descuento)
  const saldo = redondearCentavos(importes.saldo)
  const propina = redondearCentavos(importes.propina)
  const motivo = importes.motivoDescuento ? ` (${importes.motivoDescuento})` : ''
  // Signs are set here: discount and balance lower the total. A zero amount is dropped, also as
  // −0, since −0 equals 0.
  const ajustes = [
    { etiqueta: 'ENVIO:', monto: envio },
    { etiqueta: `DESCUENTO${motivo}:`, monto: -descuento },
    { etiqueta: 'SALDO:', monto: -saldo },
    { etiqueta: 'PROPINA:', monto: propina },
  ].filter(({ monto }) => monto !== 0)
  // `totalAmount` already includes the delivery fee. With 340, a fee of 40, a discount of 30 and a
  // balance of 20, the subtotal is 300 and the total 290.
  return {
    lineas:
      ajustes.length > 0
        ? [{ etiqueta: 'SUBTOTAL:', monto: redondearCentavos(totalAmount - envio) }, ...ajustes]
        : [],
    total: redondearCentavos(totalAmount - descuento - saldo + propina),
  }
}
