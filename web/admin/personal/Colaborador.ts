/** Somebody who works for the restaurant, and what the list of the team tells of him. */
export interface Colaborador {
  /** The account's, by which everything else names him. */
  readonly id: string
  readonly full_name: string | null
  readonly email: string | null
  readonly phone: string | null
  readonly role: string | null
  readonly sucursales: readonly string[]
  /** Undefined where the backend tells nothing about his account. */
  readonly acceso: Acceso | undefined
}

export interface Acceso {
  /** The last sign-in; null before the first one. */
  readonly ultimo: string | null
  readonly desactivado: boolean
}
