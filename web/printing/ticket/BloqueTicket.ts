/** One piece of a laid-out ticket; the designer's preview draws the same ones as the printer. */
export type BloqueTicket =
  | {
      readonly t: 'texto'
      readonly texto: string
      readonly alinear: 'izq' | 'centro' | 'der'
      readonly negrita?: boolean
      /** Twice as wide and as high. */
      readonly grande?: boolean
      readonly chico?: boolean
    }
  | {
      readonly t: 'columnas'
      readonly izq: string
      readonly der: string
      readonly negrita?: boolean
      readonly grande?: boolean
    }
  | { readonly t: 'linea' }
  | { readonly t: 'espacio' }
  /** `fraccion`: share of the paper's width. */
  | { readonly t: 'logo'; readonly url: string; readonly fraccion: number }
  | { readonly t: 'qr'; readonly datos: string }
