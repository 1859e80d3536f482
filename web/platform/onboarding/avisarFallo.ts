import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

/** What messages about a step are about: the next one takes their place, and they go when the step does. */
export const SOBRE_EL_PASO = 'paso'

/** Tells why a step could not be saved. */
export function avisarFallo(error: unknown): void {
  avisar.error(mensajeDeError(error, 'No se pudo guardar'), { sobre: SOBRE_EL_PASO })
}

/** Takes that back once the step is behind: it would seem to speak of the next one. */
export const retirarFallo = (): void => avisar.retirar(SOBRE_EL_PASO)
