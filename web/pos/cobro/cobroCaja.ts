import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { minutosDesde } from '@/core/fechas/minutosDesde.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { LineaPago, MetodoCobro } from '@/payments/MetodoPago.ts'
import type { ModoTicket, TipoPedidoRpc } from '@/pos/ticket/LineaTicket.ts'

// The rules by which every till, table and driver charges alike.

/** Parts of a split payment are worked out one by one, so a cent may be left over. */
export function montosCuadran(uno: number, otro: number): boolean {
  return Math.abs(redondearCentavos(uno) - redondearCentavos(otro)) <= 0.01 + 1e-9
}

/** Key under which the backend carries out a call once, however often it arrives. */
export function nuevaClave(prefijo: 'pedido' | 'mesa' | 'cobro'): string {
  return `${prefijo}-${nuevoUuid()}`
}

/** The payment lines of a charge; `partes` count only for a split payment. */
export function armarPagos(
  metodo: MetodoCobro,
  monto: number,
  partes: readonly LineaPago[] = [],
): LineaPago[] {
  if (metodo !== 'mixto') return [{ metodo, monto: Math.max(0, redondearCentavos(monto)) }]
  return partes
    .map((parte) => ({ metodo: parte.metodo, monto: redondearCentavos(parte.monto) }))
    .filter((parte) => parte.monto > 0)
}

export function calcularCambio(recibido: number, porCobrar: number): { falta: number; cambio: number } {
  const diferencia = redondearCentavos(recibido - porCobrar)
  return diferencia >= 0 ? { falta: 0, cambio: diferencia } : { falta: -diferencia, cambio: 0 }
}

/** Whether to ask for a tip: only guests at a table are asked. */
export function sugierePropina(cuenta: {
  readonly isTakeaway: boolean
  readonly isDelivery: boolean
}): boolean {
  return !cuenta.isTakeaway && !cuenta.isDelivery
}

export function tiempoTranscurrido(inicio: string, ahora = Date.now()): string {
  const minutos = minutosDesde(inicio, ahora)
  return Number.isNaN(minutos) ? '0h 0m' : `${Math.floor(minutos / 60)}h ${minutos % 60}m`
}

/** The category with which a menu opens: the first one that sells something. */
export function categoriaInicial(
  categorias: readonly { readonly id: string }[],
  productos: readonly { readonly category_id: string | null }[],
): string | null {
  const conProductos = new Set(productos.map((producto) => producto.category_id))
  return (categorias.find(({ id }) => conProductos.has(id)) ?? categorias[0])?.id ?? null
}

export function tipoPedidoRpc(modo: ModoTicket): TipoPedidoRpc {
  switch (modo) {
    case 'comedor':
      return 'mesa'
    case 'delivery':
      return 'domicilio'
    case 'para_llevar':
      return 'para_llevar'
  }
}

/** Orders charged in the session, and those paid without one since it opened (on the site, by a driver). */
export function filtroPedidosDeSesion(sesionId: string, abierta: string): string {
  return `cash_session_id.eq.${sesionId},and(cash_session_id.is.null,paid_at.gte.${abierta})`
}
