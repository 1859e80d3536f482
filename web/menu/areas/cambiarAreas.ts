import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { type DestinoPlatillo, NO_VA } from '@/menu/areas/areasDePlatillo.ts'

interface CambioDeAreas {
  readonly platillos: readonly string[]
  readonly deSucursal: ReadonlySet<string>
  /** Which of the branch's areas were chosen; null where the dishes differ, and are to be alike. */
  readonly antes: readonly string[] | null
  readonly seleccion: readonly string[]
}

/** Sends dishes to other areas of the branch, and gives where each of them is made now. */
export async function cambiarAreas({
  platillos,
  deSucursal,
  antes,
  seleccion,
}: CambioDeAreas): Promise<ReadonlyMap<string, DestinoPlatillo>> {
  const areas = seleccion.filter((id) => id !== NO_VA)
  const noVa = areas.length < seleccion.length
  // Dishes that nobody makes have no areas left, not even those that a colleague has given them since.
  const suyas = noVa || !antes ? [...deSucursal] : antes
  const { data } = await clienteBackend
    .rpc('cambiar_areas_de_platillos', {
      p_platillos: [...platillos],
      p_quitar: suyas.filter((id) => id !== NO_VA && !areas.includes(id)),
      p_poner: areas.filter((id) => !antes?.includes(id)),
      p_no_va: noVa || (areas.length === 0 ? false : null),
    })
    .select('id, work_area_id, areas_extra, no_va_a_cocina')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return new Map(data.map(({ id, ...destino }) => [id, destino]))
}
