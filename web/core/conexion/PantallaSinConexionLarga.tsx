/*
 * Shows a full-page notice with the last time on line and a button that probes the backend. The
 * time comes from the connection hook, and the press goes through `useTarea`, which also tells
 * whether the probe still runs. Nothing here reads the probe's result: a success changes the
 * shared connection store.
 */
import { WifiOff } from 'lucide-react'
import { probarConexion } from '@/core/conexion/conexion.ts'
import { HORAS_SIN_CONEXION } from '@/core/conexion/permisoSinConexion.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { Button } from '@/ui/Button.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** What staff see once the permit to work without network has run out. */
export function PantallaSinConexionLarga() {
  // Null when no time is remembered, and then the line with it is left out. The store turns a zero
  // into null, so no stray "0" is drawn.
  const { ultimaVezEnLinea } = useConexion()

  const [revisando, revisar] = useTarea(() => probarConexion())

  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-background p-6 text-center text-foreground">
      <WifiOff aria-hidden className="size-12 text-muted-foreground" />
      <h1 className="font-semibold text-2xl">Sin conexión desde hace mucho</h1>
      <p className="max-w-md text-muted-foreground">
        Conéctate a internet para seguir. Sin conexión, el sistema solo trabaja hasta {HORAS_SIN_CONEXION}{' '}
        horas después de la última vez que se conectó.
      </p>
      {ultimaVezEnLinea && <p>Última conexión: {diaYHora(ultimaVezEnLinea)}</p>}
      <p className="max-w-md text-muted-foreground">
        No se borró nada: en cuanto vuelva el internet, todo sigue donde estaba.
      </p>
      <Button ocupado={revisando} onClick={revisar}>
        {revisando ? 'Revisando…' : 'Revisar conexión'}
      </Button>
    </main>
  )
}

/**
 * Gives weekday and time in the device's own time zone: five past nine on a Friday morning gives
 * "viernes" and "09:05".
 */
function diaYHora(momento: number): string {
  return new Date(momento).toLocaleString('es-MX', { weekday: 'long', hour: '2-digit', minute: '2-digit' })
}
