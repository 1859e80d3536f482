import { useState } from 'react'
import type { Database } from '@/core/backend/esquema.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'

type Tablas = Database['public']['Tables']
type Tabla = 'checklist_areas' | 'checklist_templates' | 'checklist_tasks'

/** Stores what a dialog of the configuration says, and ends the dialog whatever comes of it. */
export function useGuardado(onFin: () => void) {
  const [guardando, setGuardando] = useState(false)

  async function guardar<Nombre extends Tabla>(
    tabla: Nombre,
    /** The id of the row to change; undefined for a new one. */
    id: string | undefined,
    valores: Tablas[Nombre]['Insert'],
    /** "Área": what was created or changed. */
    cosa: string,
  ): Promise<void> {
    setGuardando(true)
    const error = id
      ? await cambiarFila(tabla, id, valores as Tablas[Nombre]['Update'])
      : await crearFila(tabla, nuevoUuid(), valores)
    if (error) {
      avisar.error(id ? 'Error al actualizar' : 'Error al crear', { descripcion: mensajeDeError(error) })
    } else {
      avisar.exito(`${cosa} ${id ? 'actualizada' : 'creada'}`)
    }
    onFin()
  }

  return { guardando, guardar }
}
