import { leerConexion, suscribirConexion } from '@/core/conexion/conexion.ts'

/** Calls `oyente` each time the backend can be reached again, until the returned function is called. */
export function alVolverLaRed(oyente: () => void): () => void {
  let { enLinea } = leerConexion()
  return suscribirConexion(() => {
    const antes = enLinea
    enLinea = leerConexion().enLinea
    if (enLinea && !antes) oyente()
  })
}
