import type { PinProtegido } from '@/core/local/pinProtegido.ts'
import type { PiezaArmada } from '@/menu/armado/Armado.ts'
import type { LineaPago } from '@/payments/MetodoPago.ts'
import type { TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'
import type { TipoPedidoRpc } from '@/pos/ticket/LineaTicket.ts'
import type { Comanda } from '@/printing/Comanda.ts'

/** A cash session opened without network. */
interface AperturaEnCola {
  readonly session_id: string
  readonly branch_id: string
  readonly fondo: number
  readonly opened_at: string
}

export interface RenglonEnCola {
  /** The backend keeps it as the line's id, so that a void made meanwhile finds the line. */
  readonly id: string
  readonly product_id: string
  readonly quantity: number
  readonly notes: string | null
  readonly protein_id: string | null
  readonly promo_id: string | null
  readonly promo_grupo: string | null
  /** What the customer was told: unit price and name as the device worked them out. */
  readonly precio_cliente: number
  readonly nombre: string
  readonly armado?: PiezaArmada[]
}

export type ClienteEnCola = {
  readonly id: string | null
  readonly nombre: string | null
  readonly telefono: string | null
  readonly direccion: string | null
}

/** A new order, or a further round for an order that exists (then `order_id` is that order's). */
export interface PedidoEnCola {
  readonly order_id: string
  readonly batch_id: string
  readonly clave: string
  readonly branch_id: string
  readonly tipo: TipoPedidoRpc
  readonly items: readonly RenglonEnCola[]
  readonly table_id: string | null
  readonly table_number: number | null
  readonly guests: number | null
  readonly notas: string | null
  readonly cliente: ClienteEnCola | null
  readonly envio: number
  /** The value as chosen: a percentage or an amount. `descuento_monto` is what it is worth. */
  readonly descuento: number
  readonly descuento_tipo: TipoDescuento | null
  readonly descuento_motivo: string | null
  readonly descuento_monto: number
  readonly pin_descuento?: PinProtegido
  readonly folio: string | null
  readonly device_id: string
  /** The kitchen gets its ticket from the branch's print station once the order has arrived, and not from this device. */
  readonly imprime_sucursal?: boolean
  /** What its ticket says that the order itself does not. */
  readonly comanda?: Pick<Comanda, 'folio' | 'indicaciones' | 'nota'>
  readonly creado_en: string
  readonly mesero_id: string | null
  readonly mesero_nombre: string | null
}

/** Who bought: the customer whom the till had found, the number, and what he answered. */
export interface ClienteDeCobro {
  readonly id: string | null
  readonly telefono: string | null
  readonly nombre: string | null
  readonly acepta_promos: boolean | null
  readonly inscribir: boolean
}

export interface CobroEnCola {
  readonly order_ids: readonly string[]
  readonly pagos: readonly LineaPago[]
  /** An amount, never a percentage. */
  readonly descuento: number
  readonly descuento_tipo: TipoDescuento | null
  readonly descuento_motivo: string | null
  readonly propina: number
  readonly session_id: string
  readonly clave: string
  readonly paid_at: string
  /** What was collected, and from whom: for people to read. */
  readonly monto: number
  readonly etiqueta: string
  readonly pin_descuento?: PinProtegido
  readonly branch_id?: string | null
  /** Absent where nobody was named, or the order knows him. */
  readonly cliente?: ClienteDeCobro
}

interface CancelacionEnCola {
  readonly item_id: string
  readonly order_id: string
  readonly pin: PinProtegido
  readonly reason: string
  readonly cantidad: number
  readonly nombre: string
  readonly unit_price: number
  /** How many there were when it was captured, those included. */
  readonly vistos: number
  readonly creado_en: string
}

interface RetiroEnCola {
  readonly withdrawal_id: string
  readonly session_id: string
  readonly monto: number
  readonly motivo: string
  readonly creado_en: string
}

export interface PayloadsCola {
  readonly abrir_caja: AperturaEnCola
  readonly crear_pedido: PedidoEnCola
  readonly agregar_ronda: PedidoEnCola
  readonly cancelar_item: CancelacionEnCola
  readonly cobrar: CobroEnCola
  readonly retiro: RetiroEnCola
}

export type TipoOperacion = keyof PayloadsCola

/**
 * An operation is `pendiente` until the queue sends it, `enviando` meanwhile, and ends as `hecho`, or as `rechazado` until a
 * person has settled it; `directo` is one that its screen sends by itself, and that the queue takes over if the page ends.
 * `diferencia` is a refused charge that the managers look into: the customer has paid, though the account is still open.
 */
export type EstadoOperacion = 'directo' | 'pendiente' | 'enviando' | 'hecho' | 'rechazado' | 'diferencia'

interface DatosOperacion {
  readonly op_id: string
  /** Operations that must have arrived before this one; fixed when it was captured. */
  readonly depende_de: readonly string[]
  /** When it was captured, ISO 8601 in UTC. */
  readonly client_ts: string
  readonly secuencia: number
  readonly intentos: number
  readonly estado: EstadoOperacion
  /** What the last failed or refused sending said. */
  readonly error: string | null
  /** The backend's name for the reason of a refusal: words may change, and what to do about it must not hang on them. */
  readonly pista?: string | null
  /** Milliseconds since 1970. */
  readonly siguiente_intento?: number
  /** The operation waits until the backend takes PINs again. Those behind it may go first. */
  readonly espera_larga?: boolean
  readonly hecho_en?: number
  /** The record that the backend keeps of the refusal. */
  readonly conflicto_id?: string | null
  readonly conflicto_pendiente?: boolean
}

/** Something done at the till that still has to reach the backend, or has reached it lately. */
export type OperacionCola<Tipo extends TipoOperacion = TipoOperacion> = {
  [T in Tipo]: DatosOperacion & { readonly tipo: T; readonly payload: PayloadsCola[T] }
}[Tipo]

/** The queue of one person in one branch, as the device keeps it. */
export interface EstadoCola {
  /** In the order in which they were captured. */
  readonly ops: readonly OperacionCola[]
  /** Ids made on this device, and those that the backend gave in their place. */
  readonly mapa: Readonly<Record<string, string>>
  /** The last sequence number given. */
  readonly secuencia: number
}
