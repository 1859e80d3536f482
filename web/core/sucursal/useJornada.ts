import { use } from 'react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { ContextoSucursal } from '@/core/sucursal/useBranch.ts'

/** The day that the branch serves, for screens that stay open for longer than that. */
export function useJornada(): string {
  // Drawn anew when somebody closes the drawer, or the night ends.
  use(ContextoSucursal)
  useAhora(60_000)
  return jornadaActual()
}
