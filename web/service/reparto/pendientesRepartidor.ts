import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { clavePendientesRepartidor } from '@/core/local/sinSubir.ts'
import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'

export function leerPendientesRepartidor(userId: string): readonly EstadoPorEnviar[] {
  return interpretarCola(recordadoJson(clavePendientesRepartidor(userId)))
}

/** The device's store has them too: what `localStorage` holds is on no disk for a minute, and phones kill browsers. */
export function guardarPendientesRepartidor(userId: string, cola: readonly EstadoPorEnviar[]): void {
  const clave = clavePendientesRepartidor(userId)
  recordar(clave, cola.length > 0 ? JSON.stringify(cola) : null)
  void guardarCopia(clave, cola)
}

/** What the device's store holds. Some of it may have arrived since, where the page ended in that moment. */
export async function leerPendientesEnDisco(userId: string): Promise<readonly EstadoPorEnviar[]> {
  return interpretarCola(await leerCopia(clavePendientesRepartidor(userId)))
}

function interpretarCola(guardada: unknown): readonly EstadoPorEnviar[] {
  return Array.isArray(guardada) ? guardada.flatMap(interpretar) : []
}

function interpretar(guardado: Partial<EstadoPorEnviar> | null): EstadoPorEnviar[] {
  const { id, status, intentos, siguienteIntento } = guardado ?? {}
  if (typeof id !== 'string' || (status !== 'en_route' && status !== 'delivered')) return []
  return [
    {
      ...guardado,
      id,
      status,
      intentos: Number(intentos) || 0,
      siguienteIntento: Number(siguienteIntento) || 0,
    },
  ]
}
