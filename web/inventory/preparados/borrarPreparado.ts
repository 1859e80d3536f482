import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { borrarFila } from '@/core/backend/filas.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import type { ClaseDePreparado } from '@/inventory/preparados/ClaseDePreparado.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

interface Pregunta {
  readonly titulo: string
  readonly texto: string
  readonly hecho: string
  readonly falla: string
}

/** Asks, and deletes a preparation with the ingredient that it makes; gives whether it is gone. */
export async function borrarPreparado(
  { tabla }: ClaseDePreparado,
  { id, result_ingredient_id }: { readonly id: string; readonly result_ingredient_id: string | null },
  { titulo, texto, hecho, falla }: Pregunta,
): Promise<boolean> {
  if (!(await confirmar({ titulo, texto, accion: 'Eliminar', destructiva: true }))) return false
  const error = await borrarFila(tabla, id)
  // Gone already, its ingredient may still be there: the answer to an earlier try got lost.
  if (error && error.code !== SIN_FILA) {
    avisar.error(falla, esErrorDeRed(error) ? { descripcion: 'No hay conexión con el servidor.' } : undefined)
    return false
  }
  // Where dishes use the ingredient, it stays.
  if (result_ingredient_id) await borrarFila('ingredients', result_ingredient_id)
  avisar.exito(hecho)
  return true
}
