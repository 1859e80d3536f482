/*
 * Runs one deletion from question to notice: the table picks the wording, the user confirms, the
 * row is deleted, and a notice tells how it went.
 */
import { borrarFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * The keys are the table names that `borrarFila` gets, so a table without its wording here does
 * not compile.
 */
const CLASES = {
  kb_categories: {
    eliminado: 'Categoría eliminada',
    pregunta: (nombre: string) => `¿Eliminar la categoría "${nombre}" y todos sus artículos?`,
  },
  kb_articles: {
    eliminado: 'Artículo eliminado',
    pregunta: (nombre: string) => `¿Eliminar el artículo "${nombre}"?`,
  },
} as const

/** Asks, and deletes an article, or a category with all of its articles. Whether it is gone. */
export async function eliminarManual(
  tabla: keyof typeof CLASES,
  id: string,
  nombre: string,
): Promise<boolean> {
  const { eliminado, pregunta } = CLASES[tabla]
  const seguro = await confirmar({
    titulo: 'Confirmar eliminación',
    texto: pregunta(nombre),
    accion: 'Eliminar',
    destructiva: true,
  })
  // A refusal and a failed deletion both give false; only the failure shows a notice.
  if (!seguro) return false
  const error = await borrarFila(tabla, id)
  if (error) {
    avisar.error(`No se pudo eliminar "${nombre}"`, { descripcion: mensajeDeError(error) })
    return false
  }
  avisar.exito(eliminado)
  return true
}
