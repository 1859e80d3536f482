/** What the kitchen gets on paper: one round, or the part of it that one area prepares. */
export interface Comanda {
  /** The area that prepares it; without one the paper has no banner. */
  readonly area?: string | null
  readonly folio: string | null
  readonly tipo: 'mesa' | 'para_llevar' | 'domicilio'
  /** The table; for what leaves the house, who takes it. */
  readonly mesa: string | null
  readonly mesero: string | null
  /** ISO time. */
  readonly creadoEn: string
  /** What holds for the whole order: an allergy, "sin sal en nada". */
  readonly indicaciones?: string | null
  readonly items: readonly {
    readonly cantidad: number
    readonly nombre: string
    readonly notas: string | null
  }[]
  /** What the print station has to say about it, at the foot. */
  readonly nota?: string | null
  readonly reimpresion?: boolean
  /** Printed by the device that sold without network. */
  readonly offline?: boolean
  /** Taken down without network, by somebody who was told to call it out: the kitchen may have made it already. */
  readonly quizaAvisada?: boolean
}
