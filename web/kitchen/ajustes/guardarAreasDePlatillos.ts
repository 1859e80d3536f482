import { cambiarFila } from '@/core/backend/filas.ts'
import { type DestinoPlatillo, destinoConSeleccion } from '@/menu/areas/areasDePlatillo.ts'

/** Sends the dishes to the selected areas, and gives them back as stored. The first failure is thrown. */
export async function guardarAreasDePlatillos<Platillo extends DestinoPlatillo & { readonly id: string }>(
  platillos: readonly Platillo[],
  seleccion: readonly string[],
  deSucursal: ReadonlySet<string>,
): Promise<Platillo[]> {
  return Promise.all(
    platillos.map(async (platillo) => {
      const destino = destinoConSeleccion(platillo, seleccion, deSucursal)
      const error = await cambiarFila('products', platillo, destino)
      if (error) throw error
      return { ...platillo, ...destino }
    }),
  )
}
