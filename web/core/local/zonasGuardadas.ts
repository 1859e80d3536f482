import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { leerConRespaldo } from '@/core/local/copias.ts'

type Zona = Fila<'floor_plan_areas'>

/** The areas of the branch's floor plan, fresh when the backend gives them and else as stored; null when never seen. */
export async function cargarZonas(
  branchId: string,
  { enLinea }: { enLinea: boolean },
): Promise<Zona[] | null> {
  const { datos } = await leerConRespaldo<Zona[]>({
    clave: `zonas:${branchId}`,
    enLinea,
    consultar: (limite) =>
      clienteBackend
        .from('floor_plan_areas')
        .select('*')
        .eq('branch_id', branchId)
        .order('display_order')
        .order('id')
        .abortSignal(limite),
  })
  return datos
}
