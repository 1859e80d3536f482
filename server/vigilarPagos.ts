import type { BaseDatos } from './database/base.ts'
import { BaseAusente } from './database/errores.ts'

const CADA_MS = 2 * 60_000

/**
 * Has the project's function `revisar-pagos` look after card payments whose turn has come, as a scheduler does on the hosted
 * service: somebody may have paid, and nobody cooks. Gives the function that ends it.
 */
export function vigilarPagos(base: BaseDatos, direccion: string, cadaMs = CADA_MS): () => void {
  const revisar = async () => {
    const [fila] = await base.consultar<{ existe: boolean }>(
      `select to_regprocedure('privado.pagos_pendientes()') is not null as existe`,
    )
    if (!fila?.existe) return
    const pendientes = await base.consultar('select from privado.pagos_pendientes() limit 1')
    if (pendientes.length === 0) return
    const { ok, status } = await fetch(`${direccion}/functions/v1/revisar-pagos`, { method: 'POST' })
    if (!ok) throw new Error(`revisar-pagos answered ${status}`)
  }
  const reloj = setInterval(
    () =>
      void revisar().catch((causa) => {
        if (!(causa instanceof BaseAusente)) console.error('Card payments could not be looked after:', causa)
      }),
    cadaMs,
  ).unref()
  return () => clearInterval(reloj)
}
