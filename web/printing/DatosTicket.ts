export const PAGADO_EN_LINEA = 'PAGADO EN LÍNEA, NO COBRAR'

/** One printed customer ticket, before the restaurant's design lays it out. */
export interface DatosTicket {
  readonly empresa: {
    readonly nombre: string
    readonly logoUrl: string | null
    readonly pie?: string | null
    readonly whatsapp: string | null
    readonly sitio: string | null
    readonly instagram?: string | null
    readonly facebook?: string | null
    readonly tiktok?: string | null
  }
  readonly sucursal: {
    readonly nombre: string | null
    readonly direccion: string | null
    readonly telefono: string | null
    readonly resenaUrl: string | null
  } | null
  readonly variasSucursales?: boolean
  readonly folio: string | null
  /** Upper-case caption, such as "MESA 4". */
  readonly tipo: string | null
  readonly cliente: string | null
  readonly mesero: string | null
  readonly personas: number | null
  /** "dd/MM/yyyy HH:mm" */
  readonly fecha: string
  readonly pedidos: readonly { readonly items: readonly RenglonDeTicket[] }[]
  readonly importes: {
    readonly envio: number
    readonly descuento: number
    readonly motivoDescuento: string | null
    /** What a loyalty balance has paid. */
    readonly saldo: number
    readonly propina: number
    /** What is charged: the lines less discount and balance, with the delivery fee and the tip. */
    readonly total: number
  }
  /** Whoever hands the food over must not ask for the total. */
  readonly pagadoEnLinea: boolean
  /** 0.16 */
  readonly tasaIva: number
  /** Holds orders that wait for the network. */
  readonly provisional: boolean
}

interface RenglonDeTicket {
  readonly cantidad: number
  readonly nombre: string
  readonly subtotal: number
  readonly notas: string | null
}
