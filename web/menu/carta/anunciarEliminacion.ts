import { EN_USO } from '@/core/backend/codigosDeRechazo.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Tells how the deletion went, and gives whether the thing is gone. `enUso` says what may still need it. */
export function anunciarEliminacion(
  nombre: string,
  error: { readonly code: string } | null,
  enUso: string,
): boolean {
  if (error) {
    avisar.error('No se pudo eliminar', {
      descripcion: error.code === EN_USO ? enUso : mensajeDeError(error),
    })
  } else {
    avisar.exito(`${nombre} eliminado`)
  }
  return error === null
}
