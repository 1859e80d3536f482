/*
 * Lays out an open account as lines of text and prints them through a browser window.
 * `lineasCuenta` builds the lines without printing them, and `imprimirCuentaNavegador` adds the
 * current time and hands them to the window. The amounts between products and total come from
 * `ajustesCuenta`.
 */
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { fechaEnPapel } from '@/core/fechas/fechaEnPapel.ts'
import type { ImportesCuenta } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { tipoDeCuenta } from '@/pos/cuentas/tipoDeCuenta.ts'
import { ajustesCuenta } from '@/pos/papel/ajustesCuenta.ts'
import { centrado, renglon, separador } from '@/pos/papel/columnas.ts'
import { imprimirEnVentana, type LineaDePapel } from '@/pos/papel/imprimirEnVentana.ts'
import { PAGADO_EN_LINEA } from '@/printing/DatosTicket.ts'

/** An open account as a bill of 32 columns. */
export function lineasCuenta(
  cuenta: CuentaAbierta,
  importes: ImportesCuenta,
  ahora: number,
): (string | LineaDePapel)[] {
  const { lineas: ajustes, total } = ajustesCuenta(cuenta, importes)
  // Headings that number the orders appear only where the account has more than one. A note is not
  // cut to the columns like a product's name: its style lets it wrap. Without adjustments no
  // subtotal is printed, and the two separators stand directly around the total.
  return [
    centrado('CUENTA'),
    ...(cuenta.orderNumber ? [centrado(`Folio: ${cuenta.orderNumber}`)] : []),
    ...(cuenta.offline ? [centrado('TICKET PROVISIONAL')] : []),
    centrado(tipoDeCuenta(cuenta).titulo),
    centrado(fechaEnPapel(ahora)),
    separador,
    ...cuenta.orders.flatMap(({ order_items }, i) => [
      ...(cuenta.orders.length > 1 ? [centrado(`--- Pedido ${i + 1} ---`)] : []),
      ...order_items.flatMap(({ quantity, product_name, subtotal, notes }) => [
        renglon(`${quantity}x ${product_name}`, formatearImporte(Number(subtotal))),
        ...(notes ? [{ texto: `+ ${notes}`, estilo: 'nota' } as const] : []),
      ]),
    ]),
    separador,
    ...ajustes.map(({ etiqueta, monto }) => renglon(etiqueta, formatearImporte(monto))),
    { texto: renglon('TOTAL:', formatearImporte(total)), estilo: 'negrita' },
    ...(cuenta.paidOnline ? [{ texto: centrado(PAGADO_EN_LINEA), estilo: 'negrita' } as const] : []),
    separador,
    centrado('¡Gracias por su preferencia!'),
  ]
}

export function imprimirCuentaNavegador(cuenta: CuentaAbierta, importes: ImportesCuenta): void {
  // The time is read here and passed on, which lets a test give `lineasCuenta` a fixed one.
  imprimirEnVentana('Cuenta', lineasCuenta(cuenta, importes, ahoraServidor()))
}
