/** A box over the register's window that waits for an answer. */
export interface CuadroMensaje {
  readonly tipo: 'informacion' | 'pregunta' | 'advertencia'
  readonly mensaje: string
  readonly detalle: string
  readonly botones: readonly string[]
  /** Places in `botones`: the one that Enter presses, and the one that closing the box means. */
  readonly porDefecto: number
  readonly alCerrar: number
}

/** Shows it and gives the place of the button that was pressed. */
export type MostrarCuadro = (cuadro: CuadroMensaje) => Promise<number>
