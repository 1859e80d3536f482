import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { AccesoEntregas } from '@/service/reparto/enviarEstado.ts'

/**
 * The backend for the driver's queue. Each request has a limit: presses go one after the other, and one that a silent
 * line has swallowed would hold up all others.
 */
export const accesoEntregas: AccesoEntregas = {
  async actualizarSiAvanza(id, cambios, desde) {
    const { data, error } = await clienteBackend
      .from('delivery_assignments')
      .update(cambios)
      .eq('id', id)
      .in('status', desde)
      .select('id')
      .abortSignal(limiteDeEspera())
    return { filas: data?.length ?? 0, error }
  },
  async leerEstado(id) {
    const { data, error } = await clienteBackend
      .from('delivery_assignments')
      .select('status')
      .eq('id', id)
      .abortSignal(limiteDeEspera())
      .maybeSingle()
    return { status: data?.status ?? null, error }
  },
}
