import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { clavePendientesRepartidor } from '@/core/local/sinSubir.ts'
import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'

export function leerPendientesRepartidor(userId: string): readonly EstadoPorEnviar[] {
  const guardado = recordadoJson(clavePendientesRepartidor(userId))
  return Array.isArray(guardado) ? guardado.flatMap(interpretar) : []
}

export function guardarPendientesRepartidor(userId: string, cola: readonly EstadoPorEnviar[]): void {
  recordar(clavePendientesRepartidor(userId), cola.length > 0 ? JSON.stringify(cola) : null)
}

function interpretar(guardado: Partial<EstadoPorEnviar> | null): EstadoPorEnviar[] {
  const { id, status } = guardado ?? {}
  if (typeof id !== 'string' || (status !== 'en_route' && status !== 'delivered')) return []
  return [
    {
      ...guardado,
      id,
      status,
      intentos: Number(guardado?.intentos) || 0,
      siguienteIntento: Number(guardado?.siguienteIntento) || 0,
    },
  ]
}
