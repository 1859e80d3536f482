/** What the loyalty club knows of a customer. Every amount is worked out by the backend. */
export interface EstadoClub {
  readonly activo: boolean
  readonly miembro: boolean
  /** The code on the member's card. */
  readonly codigo: string | null
  readonly nivel: string
  readonly saldo: number
  readonly pct_hoy: number
  /** What the member has bought in the days that decide the level. */
  readonly gasto_ventana: number
  readonly movimientos: readonly MovimientoClub[]
  readonly en_caja?: EnCaja | null
}

/** Who buys at the till with the number that an account has not proven. */
export interface EnCaja {
  readonly nombre: string
  readonly saldo: number
  /** The restaurant sends codes: with one the customer joins both himself. */
  readonly puede_verificar?: boolean
}

export interface MovimientoClub {
  readonly created_at: string
  readonly tipo: string
  /** Negative where it takes balance away. */
  readonly monto: number
  readonly order_number: string | null
  readonly nota: string | null
}

export const nombreDeNivel = (nivel: string): string => (nivel === 'oro' ? 'Oro' : 'Clásico')
