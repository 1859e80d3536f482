import { juntarIndicaciones } from '@/core/pedidos/juntarIndicaciones.ts'
import type { Comanda } from '@/printing/Comanda.ts'

/** A line of an order as the print station reads it. */
export interface RenglonDePedido {
  readonly id: string
  readonly order_id: string | null
  readonly batch_id: string | null
  readonly product_name: string | null
  readonly quantity: number
  readonly notes: string | null
  readonly created_at: string
  /** When the backend got the line, if later than `created_at`: it was ordered without network. */
  readonly recibido_en: string | null
  readonly orders: PedidoDeRonda | null
  readonly products: {
    readonly work_area_id: string | null
    readonly areas_extra: readonly string[] | null
    readonly no_va_a_cocina: boolean | null
  } | null
}

interface PedidoDeRonda {
  readonly order_number: string | null
  readonly order_type: string | null
  readonly table_id: string | null
  readonly status: string | null
  /** Nobody of the staff where the guest took it back himself. */
  readonly cancelled_by?: string | null
  readonly waiter_id: string | null
  readonly customer_name: string | null
  readonly notes: string | null
  readonly is_takeaway: boolean | null
  readonly restaurant_tables: { readonly table_number: number | string | null } | null
}

/** The dishes that were sent to the kitchen together. */
export interface RondaCocina {
  /** The lines' batch, or their order for lines without one. */
  readonly clave: string
  /** ISO time of its first line. */
  readonly creadoEn: string
  /** From when on a station could know of the round, in milliseconds since 1970. */
  readonly llegoEn: number
  readonly renglones: readonly RenglonDePedido[]
}

/** Groups order lines into rounds, in the order of their arrival and without what was cancelled. */
export function agruparRondas(renglones: readonly RenglonDePedido[]): RondaCocina[] {
  const porClave = new Map<string, RenglonDePedido[]>()
  for (const renglon of renglones) {
    const clave = renglon.order_id && (renglon.batch_id || renglon.order_id)
    if (!clave || !(Number(renglon.quantity) > 0) || renglon.orders?.status === 'cancelado') continue
    porClave.set(clave, [...(porClave.get(clave) ?? []), renglon])
  }
  return [...porClave]
    .map(([clave, suyos]) => ({
      clave,
      creadoEn: suyos
        .map(({ created_at }) => created_at)
        .reduce((a, b) => (instante(b) < instante(a) ? b : a)),
      llegoEn: Math.min(...suyos.map(({ recibido_en, created_at }) => instante(recibido_en ?? created_at))),
      renglones: suyos,
    }))
    .sort((a, b) => a.llegoEn - b.llegoEn)
}

export function instante(iso: string): number {
  return Date.parse(iso) || 0
}

function tipoDePedido(pedido: PedidoDeRonda | null | undefined): Comanda['tipo'] {
  const tipo = pedido?.order_type?.toLowerCase() ?? ''
  if (tipo === 'delivery' || tipo === 'domicilio') return 'domicilio'
  const enMesa = pedido?.table_id && pedido.is_takeaway !== true
  return enMesa || tipo === 'mesa' || tipo === 'dine_in' ? 'mesa' : 'para_llevar'
}

interface ParteDeComanda {
  /** The lines of one area; left out, all lines of the round. */
  readonly renglones?: readonly RenglonDePedido[]
  readonly area?: string | null
  readonly nota?: string | null
}

export function comandaDeRonda(
  ronda: RondaCocina,
  meseros: ReadonlyMap<string, string>,
  { renglones = ronda.renglones, area = null, nota = null }: ParteDeComanda = {},
): Comanda {
  const pedido = ronda.renglones[0]?.orders
  const tipo = tipoDePedido(pedido)
  const mesa = pedido?.restaurant_tables?.table_number
  return {
    area,
    folio: pedido?.order_number || 'Pedido',
    tipo,
    mesa: (tipo === 'mesa' ? mesa && String(mesa) : pedido?.customer_name) || null,
    mesero: meseros.get(pedido?.waiter_id ?? '') ?? null,
    creadoEn: ronda.creadoEn,
    indicaciones: juntarIndicaciones([pedido?.notes]) || null,
    ...(ronda.renglones.some(({ recibido_en }) => recibido_en) && { quizaAvisada: true }),
    items: renglones.map(({ quantity, product_name, notes }) => ({
      cantidad: Number(quantity) || 1,
      nombre: product_name ?? '',
      notas: notes || null,
    })),
    nota,
  }
}

/**
 * A ticket as it would be by now, from its round's lines: null when nobody wants any of it any more. What it says of where
 * and why it was printed stays.
 */
export function comandaAlDia(comanda: Comanda, renglones: readonly RenglonDePedido[]): Comanda | null {
  const [ronda] = agruparRondas(renglones)
  if (!ronda) return null
  const quedan = [...ronda.renglones]
  const suyos = comanda.items.flatMap(({ nombre, notas }) => {
    const lugar = quedan.findIndex(
      ({ product_name, notes }) => (product_name ?? '') === nombre && (notes || null) === notas,
    )
    return lugar < 0 ? [] : quedan.splice(lugar, 1)
  })
  const { mesa, tipo, items, indicaciones } = comandaDeRonda(ronda, new Map(), { renglones: suyos })
  return items.length > 0 ? { ...comanda, mesa, tipo, items, indicaciones: indicaciones ?? null } : null
}
