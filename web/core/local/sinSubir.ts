import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { recordadoJson } from '@/core/local/memoriaDeEquipo.ts'

/** Where a driver's presses wait for signal. */
export function clavePendientesRepartidor(userId: string): string {
  return `${claveAlmacenamiento('repartidor-pendientes')}:${userId}`
}

/** How many operations of a stored queue have not arrived; null when it cannot be read. */
export function sinLlegar(cola: unknown): number | null {
  const { ops } = (cola ?? {}) as { ops?: unknown }
  return Array.isArray(ops) ? ops.filter((operacion) => operacion?.estado !== 'hecho').length : null
}

/** How much this person has done on this device that the backend does not know. Nobody else can send it. */
export async function contarSinSubir(userId: string): Promise<number> {
  const almacen = almacenLocal()
  // A store that fails must not keep anybody from signing out.
  const colas = await almacen
    .llaves(`cola:${userId}:`)
    .then((claves) => Promise.all(claves.map((clave) => almacen.get(clave))))
    .catch(() => [])
  const entregas = recordadoJson(clavePendientesRepartidor(userId))
  return colas.reduce<number>(
    (suma, cola) => suma + (sinLlegar(cola) ?? 0),
    Array.isArray(entregas) ? entregas.length : 0,
  )
}
