import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { LineaPago, MetodoCobro, MetodoPago } from '@/payments/MetodoPago.ts'
import { montoDescuento } from '@/pos/cobro/calcularDescuento.ts'
import { calcularCambio, montosCuadran } from '@/pos/cobro/cobroCaja.ts'
import type { DescuentoAplicado } from '@/pos/cobro/DescuentoAplicado.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { esImporte, leerImporte } from '@/ui/importe.ts'

type ImportesDeCuenta = Pick<
  CuentaAbierta,
  'totalAmount' | 'deliveryFeeTotal' | 'clubPrevio' | 'paidOnline' | 'promoDiscount'
>

export interface ImportesCobro {
  readonly descuento: number
  /** The most loyalty balance that may be used now, and what this purchase earns on. */
  readonly topeClub: number
  /** Loyalty balance, what was used on the site included. */
  readonly club: number
  readonly antesDePropina: number
  readonly propina: number
  readonly total: number
  /** What is left after what the customer has paid before; below 0 it goes back. */
  readonly porPagar: number
}

/** What the customer pays, from the account as it stands and what the cashier has chosen. */
export function importesCobro(
  cuenta: ImportesDeCuenta,
  elegido: DescuentoAplicado | null,
  clubAhora: number,
  propinaEscrita: number,
  yaPagado = 0,
): ImportesCobro {
  const { totalAmount, clubPrevio, paidOnline } = cuenta
  // Balance that was used on the site is paid already: a courtesy gives away only what is left.
  const descontable = Math.max(0, redondearCentavos(totalAmount - clubPrevio))
  const descuento = paidOnline
    ? cuenta.promoDiscount
    : Math.min(elegido ? montoDescuento(elegido.type, elegido.value, totalAmount) : 0, descontable)
  const club = redondearCentavos(clubPrevio + (paidOnline ? 0 : clubAhora))
  const antesDePropina = redondearCentavos(totalAmount - descuento - club)
  const propina = paidOnline ? 0 : redondearCentavos(Math.max(0, propinaEscrita))
  const total = redondearCentavos(antesDePropina + propina)
  return {
    descuento,
    topeClub: Math.max(0, redondearCentavos(totalAmount - cuenta.deliveryFeeTotal - descuento - clubPrevio)),
    club,
    antesDePropina,
    propina,
    total,
    porPagar: redondearCentavos(total - yaPagado),
  }
}

/** One part of a split payment, as typed. */
export interface ParteEscrita {
  readonly id: number
  readonly metodo: MetodoPago
  readonly monto: string
}

export interface Reparto {
  /** The parts that pay something. */
  readonly partes: readonly LineaPago[]
  readonly suma: number
  /** Above 0 it is missing, below 0 it is too much. */
  readonly diferencia: number
  readonly efectivo: number
  readonly unSoloMetodo: boolean
  readonly cuadra: boolean
}

export function repartirPago(escritas: readonly ParteEscrita[], total: number): Reparto {
  const partes = escritas
    .map(({ metodo, monto }) => ({ metodo, monto: redondearCentavos(leerImporte(monto)) }))
    .filter(({ monto }) => monto > 0)
  const sumar = (lista: readonly LineaPago[]) =>
    redondearCentavos(lista.reduce((suma, { monto }) => suma + monto, 0))
  const suma = sumar(partes)
  return {
    partes,
    suma,
    diferencia: redondearCentavos(total - suma),
    efectivo: sumar(partes.filter(({ metodo }) => metodo === 'efectivo')),
    unSoloMetodo: suma > 0 && new Set(partes.map(({ metodo }) => metodo)).size < 2,
    cuadra: montosCuadran(suma, total) && escritas.every(({ monto }) => monto === '' || esImporte(monto)),
  }
}

/** What is left for one part when the others are as typed. */
export function restoDeParte(escritas: readonly ParteEscrita[], id: number, total: number): number {
  const otras = escritas.filter((parte) => parte.id !== id)
  return Math.max(
    0,
    redondearCentavos(total - otras.reduce((suma, { monto }) => suma + leerImporte(monto), 0)),
  )
}

/** Whether enough money is on the counter. */
export function pagoCompleto(
  metodo: MetodoCobro | null,
  total: number,
  recibido: number,
  reparto: Reparto,
  recibidoEnReparto: number,
): boolean {
  switch (metodo) {
    case null:
      return false
    case 'efectivo':
      return calcularCambio(recibido, total).falta === 0
    case 'mixto':
      return (
        reparto.cuadra &&
        !reparto.unSoloMetodo &&
        reparto.suma > 0 &&
        (recibidoEnReparto === 0 || recibidoEnReparto >= reparto.efectivo)
      )
    default:
      return true
  }
}

/** What goes back to the customer: of the cash on the counter, or of what was paid too much before. */
export function cambioPorDar(
  metodo: MetodoCobro | null,
  porPagar: number,
  recibido: number,
  reparto: Reparto,
  recibidoEnReparto: number,
): number {
  if (porPagar < 0) return -porPagar
  if (metodo === 'efectivo') return calcularCambio(recibido, porPagar).cambio
  return metodo === 'mixto' ? calcularCambio(recibidoEnReparto, reparto.efectivo).cambio : 0
}

/** A card or transfer leaves a number by which the bank's statement is compared. */
export function pideReferencia(metodo: MetodoCobro | null, { partes }: Reparto): boolean {
  const conNumero = (uno: string | null) => uno === 'tarjeta' || uno === 'transferencia'
  return metodo === 'mixto' ? partes.some((parte) => conNumero(parte.metodo)) : conNumero(metodo)
}
