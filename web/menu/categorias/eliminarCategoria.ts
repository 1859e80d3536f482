/*
 * Deletes a category after a question, and leaves the message about the outcome to
 * `anunciarEliminacion`. One that still has products never gets as far as `borrarFila`.
 */
import { borrarFila } from '@/core/backend/filas.ts'
import { anunciarEliminacion } from '@/menu/carta/anunciarEliminacion.ts'
import type { Categoria } from '@/menu/carta/leerCarta.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/** Asks, deletes the category if it is empty, and gives whether it is gone. */
export async function eliminarCategoria(
  { id, name }: Pick<Categoria, 'id' | 'name'>,
  productos: number,
): Promise<boolean> {
  const titulo = `¿Eliminar ${name}?`
  if (productos > 0) {
    const cuantos = productos === 1 ? '1 producto' : `${productos} productos`
    return confirmar({ titulo, texto: `Tiene ${cuantos}. Muévelos a otra categoría antes de eliminarla.` })
  }
  const texto = 'Esta acción no se puede deshacer.'
  if (!(await confirmar({ titulo, texto, accion: 'Eliminar', destructiva: true }))) return false
  // The error comes back as a value; null means deleted. A rejection because something still uses
  // the category shows the sentence passed below.
  const error = await borrarFila('categories', id)
  return anunciarEliminacion(name, error, 'Una promoción o un platillo para armar todavía elige de ella.')
}
