import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { revelarPin } from '@/core/local/pinProtegido.ts'
import type { LineaPago } from '@/payments/MetodoPago.ts'
import { montosCuadran } from '@/pos/cobro/cobroCaja.ts'
import { cobroConDescuento } from '@/pos/cobro/cobroConDescuento.ts'
import { esCobroSinRegistrar } from '@/pos/cola/consultasCola.ts'
import { porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { necesitaPin } from '@/pos/sincronizacion/operacionesPorSubir.ts'

// Money that a customer has paid for an account that is still open: the charge was refused after he had paid, because a
// dish had been added meanwhile or the PIN of its discount was wrong. Charged again, he would pay twice.

type ConCobros = Pick<CuentaAbierta, 'cobrosSinRegistrar'>

export function pagosAnteriores({ cobrosSinRegistrar }: ConCobros): readonly LineaPago[] {
  return cobrosSinRegistrar.flatMap(({ payload }) =>
    payload.pagos.map((pago) => ({ ...pago, offline: true })),
  )
}

export function sumarPagos(pagos: readonly LineaPago[]): number {
  return redondearCentavos(pagos.reduce((suma, { monto }) => suma + monto, 0))
}

export function propinaAnterior({ cobrosSinRegistrar }: ConCobros): number {
  return redondearCentavos(cobrosSinRegistrar.reduce((suma, { payload }) => suma + payload.propina, 0))
}

/** The PIN by which a manager allowed the earlier discount; null when there was none, or this device has forgotten it. */
export async function pinAnterior({ cobrosSinRegistrar }: ConCobros): Promise<string | null> {
  const pin = cobroConDescuento(cobrosSinRegistrar)?.payload.pin_descuento
  return pin ? revelarPin(pin) : null
}

/** The earlier payments as they are booked: what the account does not need went back to the customer, in cash if it can. */
export function sinLoDevuelto(anteriores: readonly LineaPago[], total: number): readonly LineaPago[] {
  let sobra = redondearCentavos(sumarPagos(anteriores) - total)
  const deEfectivoPrimero = anteriores.toSorted(
    (uno, otro) => Number(otro.metodo === 'efectivo') - Number(uno.metodo === 'efectivo'),
  )
  return deEfectivoPrimero.flatMap((pago) => {
    const devuelto = Math.min(Math.max(0, sobra), pago.monto)
    sobra = redondearCentavos(sobra - devuelto)
    const monto = redondearCentavos(pago.monto - devuelto)
    return monto > 0 ? { ...pago, monto } : []
  })
}

/** Whether the right PIN for its discount would settle the account: nobody has to pay anything then. */
export function faltaElPin({ cobrosSinRegistrar }: ConCobros): boolean {
  return cobrosSinRegistrar.some((op) => op.estado === 'rechazado' && necesitaPin(op))
}

/** How an account stands that was paid before, in the words of a list; null where nothing was paid. */
export function decirCobroAnterior(cuenta: CuentaAbierta): string | null {
  if (cuenta.cobroDeOtro) {
    return esCobroSinRegistrar(cuenta.cobroDeOtro) ? 'cobrada, sin registrar' : 'cobrada, por subir'
  }
  const pagado = sumarPagos(pagosAnteriores(cuenta))
  if (pagado === 0) return null
  if (faltaElPin(cuenta)) return 'falta el PIN'
  const falta = redondearCentavos(porCobrar(cuenta) + propinaAnterior(cuenta) - pagado)
  if (montosCuadran(falta, 0)) return 'pagada, sin registrar'
  return falta > 0
    ? `faltan ${formatearMoneda(falta, 'corto')}`
    : `sobran ${formatearMoneda(-falta, 'corto')}`
}
