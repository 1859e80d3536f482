import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

const SOBRE = 'paso'

/** Tells why a step could not be saved. */
export function avisarFallo(error: unknown): void {
  avisar.error(mensajeDeError(error, 'No se pudo guardar'), { sobre: SOBRE })
}

/** Takes that back once the step is behind: it would seem to speak of the next one. */
export const retirarFallo = (): void => avisar.retirar(SOBRE)
