import { useSyncExternalStore } from 'react'
import { type EstadoConexion, leerConexion, suscribirConexion } from '@/core/conexion/conexion.ts'

export function useConexion(): EstadoConexion {
  return useSyncExternalStore(suscribirConexion, leerConexion)
}
