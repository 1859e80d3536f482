/** The signed-in person as the restaurant knows him. */
export interface Cliente {
  readonly id: string
  readonly name: string
  readonly email: string | null
  readonly phone: string | null
  readonly telefono_verificado: boolean
  /** Whether the number can be proved now: the restaurant may have switched that off. */
  readonly puede_verificar: boolean
  readonly preferred_payment: 'efectivo' | 'transferencia' | 'tarjeta' | null
  /** False when he wants no promotions. */
  readonly acepta_promos: boolean | null
}

export interface DireccionGuardada {
  readonly id: string
  readonly address: string
  readonly cross_streets: string | null
  readonly notes: string | null
  readonly is_default: boolean
  readonly latitude: number | null
  readonly longitude: number | null
}

/** The loyalty club for this customer, member or not. */
export interface FichaDelClub {
  readonly activo: boolean
  readonly miembro: boolean
  readonly codigo: string | null
  readonly saldo: number
  readonly puede_usar: boolean
  readonly minimo_uso: number
  readonly vence_at: string | null
  readonly nivel: string
  readonly gasto_ventana: number
  readonly falta_oro: number
  readonly umbral_oro: number
  readonly ventana_oro_dias: number
  /** How many times the cashback counts in the week of a member's birthday. */
  readonly cumple_multiplicador: number
  readonly pct_hoy: number | null
  readonly pct_base: number | null
  readonly pct_dias: number | null
  /** Weekdays on which more is earned, Monday is 1. */
  readonly dias_dobles: readonly number[]
  readonly bono_bienvenida: number
  readonly bono_compra_min: number
  readonly cumple: string | null
  readonly movimientos: readonly {
    readonly created_at: string
    readonly tipo: string
    readonly monto: number
    readonly nota: string | null
    readonly order_number: string | number | null
  }[]
}

export interface DatosCliente {
  readonly customer: Cliente | null
  readonly points: unknown
  readonly club: FichaDelClub | null
  readonly addresses: readonly DireccionGuardada[]
}

export const SIN_DATOS: DatosCliente = { customer: null, points: null, club: null, addresses: [] }
