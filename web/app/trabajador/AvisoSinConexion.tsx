import { WifiOff } from 'lucide-react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { horaDelEquipo } from '@/core/fechas/horaDelEquipo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'

export function AvisoSinConexion() {
  const { enLinea, ultimaVezEnLinea } = useConexion()
  const { sinConexion } = useAuth()
  if (enLinea && !sinConexion) return null
  return (
    // Screens marked with data-avisa-sin-red tell in their own way that there is no network, and have something else in
    // this place.
    <div
      role="status"
      className="[body:has([data-avisa-sin-red])_&]:hidden pointer-events-none fixed bottom-[max(0.75rem,env(safe-area-inset-bottom))] left-1/2 z-50 flex w-max max-w-[calc(100vw-1.5rem)] -translate-x-1/2 items-center gap-2 rounded-full bg-foreground px-4 py-2 text-xs text-background shadow-lg print:hidden"
    >
      <WifiOff aria-hidden className="size-4 shrink-0" />
      <span>
        Sin conexión · trabajando sin internet
        {ultimaVezEnLinea !== null && ` · última conexión ${horaDelEquipo(ultimaVezEnLinea)}`}
      </span>
    </div>
  )
}
