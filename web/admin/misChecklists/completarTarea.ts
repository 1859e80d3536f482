import { CUBO_DE_CHECKLISTS } from '@/admin/checklists/evidencia.ts'
import type { Borrador } from '@/admin/misChecklists/Borrador.ts'
import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA, SIN_DERECHO, SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { fijarEnFila } from '@/core/backend/filas.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { rutaArchivoEmpresa } from '@/core/empresa/rutaArchivoEmpresa.ts'

interface Datos {
  readonly asignacion: string
  readonly tarea: string
  readonly usuario: string
  readonly sucursal: string
  readonly borrador: Borrador
  readonly alGuardarFoto: (id: string) => void
}

/** `cerrado`: the checklist is no longer being done. `hecha`: the task was completed before, on another phone. */
type Falla = 'tarea' | 'fotos' | 'cerrado' | 'hecha'

/**
 * Stores a task with its photos and says what failed, if anything did. It can be called again with the same draft:
 * what has arrived stays, and only the rest is sent.
 */
export async function completarTarea(datos: Datos): Promise<Falla | null> {
  const alRegistrar = await registrar(datos)
  if (alRegistrar?.code === SIN_DERECHO) return 'cerrado'
  if (alRegistrar?.code === SIN_FILA) return 'hecha'
  if (alRegistrar) {
    console.error('Error creating completion:', alRegistrar)
    return 'tarea'
  }
  const { borrador, sucursal, alGuardarFoto } = datos
  for (const [lugar, { id, archivo, guardada, enVivo }] of borrador.fotos.entries()) {
    if (guardada) continue
    const nombre = `${Date.now()}_${borrador.fotosPrevias + lugar}.jpg`
    const ruta = rutaArchivoEmpresa('checklists', borrador.id, nombre)
    try {
      await subirArchivo(CUBO_DE_CHECKLISTS, ruta, archivo, { contentType: 'image/jpeg' })
    } catch (causa) {
      console.error('Error uploading photo:', causa)
      return 'fotos'
    }
    const { error } = await clienteBackend
      .from('checklist_evidence_photos')
      .insert({
        id,
        completion_id: borrador.id,
        photo_url: ruta,
        is_live_photo: enVivo,
        metadata: { captured_at: momentoServidor() },
        branch_id: sucursal,
      })
      .abortSignal(limiteDeEspera())
    if (error?.code === SIN_DERECHO) return 'cerrado'
    // Of a repeated row only the answer had got lost.
    if (error && error.code !== REPETIDA) {
      console.error('Error saving photo record:', error)
      return 'fotos'
    }
    alGuardarFoto(id)
  }
  return null
}

async function registrar({ asignacion, tarea, usuario, sucursal, borrador }: Datos) {
  const dicho = { notes: borrador.notas || null, is_compliant: !borrador.problema }
  const { error } = await clienteBackend
    .from('checklist_task_completions')
    .insert({
      ...dicho,
      id: borrador.id,
      assignment_id: asignacion,
      task_id: tarea,
      completed_by: usuario,
      branch_id: sucursal,
    })
    .abortSignal(limiteDeEspera())
  return error?.code === REPETIDA ? fijarEnFila('checklist_task_completions', borrador.id, dicho) : error
}
