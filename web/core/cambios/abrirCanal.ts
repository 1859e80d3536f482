import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Suscripcion } from '@/core/cambios/suscripciones.ts'
import { probarConexion } from '@/core/conexion/conexion.ts'

export type EstadoCanal = 'SUBSCRIBED' | 'TIMED_OUT' | 'CLOSED' | 'CHANNEL_ERROR'

/** A changed row as the feed tells it; of a deleted one, `old` holds what the feed still knows. */
export type Cambio = RealtimePostgresChangesPayload<Record<string, unknown>>

interface Escucha {
  suscripcion: Suscripcion
  alCambiar(cambio: Cambio): void
}

const REAPERTURA_MS = 5000
let abiertos = 0

/**
 * Listens to changes until the returned function is called.
 *
 * Every channel gets a name of its own, because closing one takes a while: asked for the same name meanwhile, the
 * backend client hands out the dying channel, and its end would take the new one along.
 */
export function abrirCanal(
  nombre: string,
  escuchas: readonly Escucha[],
  alCambiarEstado?: (estado: EstadoCanal) => void,
): () => void {
  let cerrado = false
  let reapertura: ReturnType<typeof setTimeout> | undefined
  let canal = abrir()

  function abrir() {
    abiertos++
    const nuevo = clienteBackend.channel(`${nombre}#${abiertos}`)
    for (const { suscripcion, alCambiar } of escuchas) {
      // The library tells its overloads apart by the literal event; the feed takes either.
      nuevo.on('postgres_changes', suscripcion as Suscripcion & { event: '*' }, alCambiar)
    }
    // Joined before the session's token is at hand, a channel would listen as a stranger, who hears nothing.
    void clienteBackend.realtime.setAuth().finally(() => {
      if (!cerrado) nuevo.subscribe(seguirEstado)
    })
    return nuevo
  }

  function seguirEstado(estado: EstadoCanal): void {
    if (cerrado) return
    alCambiarEstado?.(estado)
    // On a quiet evening the feed is the first to notice that the line is dead.
    if (estado !== 'SUBSCRIBED') void probarConexion()
    // The backend closes a channel whose session ran out while the device slept, and nobody opens it again.
    if (estado === 'CLOSED') {
      reapertura = setTimeout(() => {
        canal = abrir()
      }, REAPERTURA_MS)
    }
  }

  return () => {
    cerrado = true
    clearTimeout(reapertura)
    void clienteBackend.removeChannel(canal)
  }
}
