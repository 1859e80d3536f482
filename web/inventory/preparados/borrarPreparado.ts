/*
 * Deletes a preparation once the user confirms, reports the outcome, and returns true only when it
 * was deleted, so that the caller knows whether to read its list again.
 */
import { borrarFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { ClaseDePreparado } from '@/inventory/preparados/ClaseDePreparado.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

interface Pregunta {
  readonly titulo: string
  readonly texto: string
  readonly hecho: string
  readonly falla: string
}

/** Asks, and deletes a preparation. The backend deletes the ingredient that it makes with it, or neither. */
export async function borrarPreparado(
  { tabla }: ClaseDePreparado,
  { id }: { readonly id: string },
  { titulo, texto, hecho, falla }: Pregunta,
): Promise<boolean> {
  if (!(await confirmar({ titulo, texto, accion: 'Eliminar', destructiva: true }))) return false
  const error = await borrarFila(tabla, id)
  // `borrarFila` returns its error instead of throwing it, so the failure has to be checked before
  // announcing success.
  if (error) {
    avisar.error(falla, { descripcion: mensajeDeError(error) })
    return false
  }
  avisar.exito(hecho)
  return true
}
