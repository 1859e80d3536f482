/*
 * Turns an open account, the amounts of its charge and the circumstances of printing into the
 * plain data from which a ticket is laid out. The total comes from `ajustesCuenta`, which the
 * browser's bill uses as well, so both papers ask for the same sum. Nothing is printed here; the
 * caller looks up the branch, the review link and the time beforehand.
 */
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { tasaImpuesto } from '@/core/empresa/empresaActual.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { fechaEnPapel } from '@/core/fechas/fechaEnPapel.ts'
import type { ImportesCuenta } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { tipoDeCuenta } from '@/pos/cuentas/tipoDeCuenta.ts'
import { ajustesCuenta } from '@/pos/papel/ajustesCuenta.ts'
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import { empresaEnTicket } from '@/printing/empresaEnTicket.ts'

/** Who prints, where and when. */
interface Emision {
  readonly empresa: Empresa | null
  readonly sucursal: Sucursal | null
  readonly variasSucursales: boolean
  readonly resenaUrl: string | null
  /**
   * In milliseconds, as from `Date.parse`.
   */
  readonly ahora: number
}

/** An open account as its customer's ticket. */
export function datosTicket(
  cuenta: CuentaAbierta,
  importes: ImportesCuenta,
  { empresa, sucursal, variasSucursales, resenaUrl, ahora }: Emision,
): DatosTicket {
  // `||` turns empty branch details into null as well, and the WhatsApp number goes before the
  // phone. The number of guests is that of the first order, even where the account has several.
  // Amounts are rounded to cents as in `ajustesCuenta`, so that they agree with its total.
  return {
    empresa: empresaEnTicket(empresa),
    sucursal: {
      nombre: sucursal?.name || null,
      direccion: sucursal?.address || null,
      telefono: sucursal?.whatsapp || sucursal?.phone || null,
      resenaUrl,
    },
    variasSucursales,
    folio: cuenta.orderNumber,
    tipo: tipoDeCuenta(cuenta).titulo,
    cliente: cuenta.customerName,
    mesero: cuenta.waiterName,
    personas: cuenta.orders[0]?.guests ?? null,
    fecha: fechaEnPapel(ahora),
    pedidos: cuenta.orders.map(({ order_items }) => ({
      items: order_items.map(({ quantity, product_name, subtotal, notes }) => ({
        cantidad: quantity,
        nombre: product_name,
        subtotal: Number(subtotal),
        notas: notes,
      })),
    })),
    importes: {
      envio: redondearCentavos(cuenta.deliveryFeeTotal),
      descuento: redondearCentavos(importes.descuento),
      motivoDescuento: importes.motivoDescuento,
      saldo: redondearCentavos(importes.saldo),
      propina: redondearCentavos(importes.propina),
      total: ajustesCuenta(cuenta, importes).total,
    },
    pagadoEnLinea: cuenta.paidOnline,
    tasaIva: tasaImpuesto(),
    provisional: cuenta.offline,
  }
}
