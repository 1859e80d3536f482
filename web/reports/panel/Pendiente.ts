/** Something that needs a hand, and where to lend it. */
export interface Pendiente {
  readonly id: string
  readonly texto: string
  readonly accion: string
  readonly path: string
  readonly urgente: boolean
  /** The branch that it is about, where that is not the one of the panel. */
  readonly sucursal?: string
}
