import type { MostrarCuadro } from '../../sistema/CuadroMensaje.ts'
import type { GuardarComo } from '../Cascaron.ts'

/** What lies around the browser's window and a plain browser does not bring along. */
export interface Escritorio {
  readonly preguntar: MostrarCuadro
  guardarComo(opciones: GuardarComo): Promise<string | null>
  abrirFuera(url: string): Promise<void>
  impresoras(): Promise<readonly string[]>
}
