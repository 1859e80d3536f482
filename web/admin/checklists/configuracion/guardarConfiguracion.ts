import type { Database } from '@/core/backend/esquema.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'

type Tablas = Database['public']['Tables']
type Tabla = 'checklist_areas' | 'checklist_templates' | 'checklist_tasks'

/** Stores what a dialog of the configuration says, and tells what came of it. */
export async function guardarConfiguracion<Nombre extends Tabla>(
  tabla: Nombre,
  /** The row to change; null for a new one. */
  antes: Tablas[Nombre]['Row'] | null,
  valores: Tablas[Nombre]['Insert'],
  /** "Área": what was created or changed. */
  cosa: string,
): Promise<void> {
  const error = antes
    ? await cambiarFila(tabla, antes, valores as Partial<Tablas[Nombre]['Row']>)
    : await crearFila(tabla, nuevoUuid(), valores)
  if (error) {
    avisar.error(antes ? 'Error al actualizar' : 'Error al crear', { descripcion: mensajeDeError(error) })
  } else {
    avisar.exito(`${cosa} ${antes ? 'actualizada' : 'creada'}`)
  }
}
