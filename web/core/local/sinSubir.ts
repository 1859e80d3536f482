import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { recordadoJson } from '@/core/local/memoriaDeEquipo.ts'

/** Where a driver's presses wait for signal. */
export function clavePendientesRepartidor(userId: string): string {
  return `${claveAlmacenamiento('repartidor-pendientes')}:${userId}`
}

/** The states of a stored queue's operations that have not arrived; null when it cannot be read. */
export function sinLlegar(cola: unknown): readonly unknown[] | null {
  const { ops } = (cola ?? {}) as { ops?: unknown }
  if (!Array.isArray(ops)) return null
  return ops.map((operacion) => operacion?.estado).filter((estado) => estado !== 'hecho')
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
    // What the managers look into is never sent.
    (suma, cola) => suma + (sinLlegar(cola) ?? []).filter((estado) => estado !== 'diferencia').length,
    Array.isArray(entregas) ? entregas.length : 0,
  )
}
