import { redondearEnLista } from '@/core/dinero/formatearMoneda.ts'
import { canalesDeVenta } from '@/finance/ventas/canalesDeVenta.ts'
import { sumarSucursales } from '@/finance/ventas/sumarSucursales.ts'
import type { VentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import type { Clientela } from '@/reports/inteligencia/Clientela.ts'
import { patronPromocion } from '@/reports/inteligencia/patronPromocion.ts'

export interface LecturasDeInteligencia {
  readonly ventas: VentasPeriodo
  /** Of as many days before. */
  readonly antes: VentasPeriodo
  readonly clientela: Clientela
}

/** What a day sold, in whole units. */
export interface VentaDeUnDia {
  /** `YYYY-MM-DD` */
  readonly d: string
  readonly v: number
  readonly n: number
  /** An order of the day had a discount. */
  readonly promo: boolean
}

export type Indicadores = ReturnType<typeof calcularIndicadores>

/** What the intelligence screen tells of a period. A field that ends in `Pct` is the change against the days before. */
export function calcularIndicadores({ ventas, antes, clientela }: LecturasDeInteligencia) {
  const dias = sumarSucursales(ventas.dias, 'dia').filter(({ pedidos }) => pedidos > 0)
  const actual = sumarDias(ventas)
  const previo = sumarDias(antes)
  const { clientes, nuevos, clientes_antes, identificados, descuentos } = clientela
  const deCanal = new Map(sumarSucursales(ventas.canales, 'canal').map((venta) => [venta.canal, venta]))
  const manuales = descuentos.filter(({ motivo }) => !patronPromocion.test(motivo))
  return {
    ventasCur: actual.venta,
    ventasPct: cambio(actual.venta, previo.venta),
    pedidosCur: actual.pedidos,
    pedidosPct: cambio(actual.pedidos, previo.pedidos),
    ticketCur: actual.ticket,
    ticketPct: cambio(actual.ticket, previo.ticket),
    clientesCur: clientes,
    clientesPct: cambio(clientes, clientes_antes),
    dailyRaw: dias.map(
      ({ dia, venta, pedidos, promo }): VentaDeUnDia => ({
        d: dia,
        v: redondearEnLista(venta),
        n: pedidos,
        promo,
      }),
    ),
    channels: canalesDeVenta.flatMap(({ canal, etiqueta, color }) => {
      const { pedidos: count = 0, venta = 0 } = deCanal.get(canal) ?? {}
      return count > 0 ? [{ canal, etiqueta, color, count, ventas: redondearEnLista(venta) }] : []
    }),
    nuevos,
    recurrentes: clientes - nuevos,
    repeatRate: parte(clientes - nuevos, clientes),
    identificados,
    identificadosPct: parte(identificados, actual.pedidos),
    identificadosCaja: clientela.identificados_caja,
    pedidosCaja: clientela.pedidos_caja,
    promos: [
      ...clientela.promociones.map(({ nombre, venta, ...cifras }) => ({
        ...cifras,
        reason: nombre,
        ventas: venta,
      })),
      ...descuentos
        .filter(({ motivo }) => patronPromocion.test(motivo))
        .map(({ motivo, venta, montos }) => ({
          reason: motivo,
          pedidos: montos.length,
          descuento: sumar(montos),
          ventas: venta,
        })),
    ].toSorted((una, otra) => otra.ventas - una.ventas),
    cortesias: {
      pedidos: manuales.reduce((suma, { montos }) => suma + montos.length, 0),
      descuento: sumar(manuales.flatMap(({ montos }) => montos)),
      detalle: manuales
        .flatMap(({ motivo, montos }) => montos.map((descuento) => ({ motivo: motivo.trim(), descuento })))
        .toSorted((a, b) => b.descuento - a.descuento),
    },
    missCur: clientela.sin_cobertura,
    avgRating: clientela.calificacion,
    fbCount: clientela.calificaciones,
  }
}

const sumar = (montos: readonly number[]) => montos.reduce((suma, monto) => suma + monto, 0)
const parte = (una: number, todo: number) => (todo > 0 ? (una / todo) * 100 : 0)

function sumarDias({ dias }: VentasPeriodo) {
  const venta = sumar(dias.map((dia) => dia.venta))
  const pedidos = sumar(dias.map((dia) => dia.pedidos))
  return { venta, pedidos, ticket: pedidos > 0 ? venta / pedidos : 0 }
}

/** In percent; whatever follows on nothing has doubled. */
function cambio(ahora: number, antes: number): number {
  if (antes > 0) return ((ahora - antes) / antes) * 100
  return ahora > 0 ? 100 : 0
}
