import type { EstadoCanal } from '@/core/cambios/abrirCanal.ts'
import { crearRecargador } from '@/core/cambios/crearRecargador.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'

const MAX_ESPERA_MS = 1500

interface Vigilancia {
  /** Takes each status of the screen's channel. */
  alCambiarEstado(estado: EstadoCanal): void
  quitar(): void
}

/**
 * Changes that happen while nobody listens are never told later. So the screen loads anew once its channel has
 * recovered, the backend can be reached again, or the page has come back from the background.
 */
export function vigilarResincronizacion(resincronizar: () => unknown, esperaMs = 300): Vigilancia {
  const recargador = crearRecargador(resincronizar, { esperaMs, maxEsperaMs: MAX_ESPERA_MS })
  let canalPerdido = false
  let estuvoOculta = false

  function alCambiarVisibilidad() {
    if (document.visibilityState === 'hidden') {
      estuvoOculta = true
    } else if (estuvoOculta) {
      estuvoOculta = false
      recargador.pedir()
    }
  }
  const dejarLaRed = alVolverLaRed(recargador.pedir)
  document.addEventListener('visibilitychange', alCambiarVisibilidad)

  return {
    alCambiarEstado(estado) {
      if (estado !== 'SUBSCRIBED') {
        canalPerdido = true
      } else if (canalPerdido) {
        canalPerdido = false
        recargador.pedir()
      }
    },
    quitar() {
      recargador.cancelar()
      dejarLaRed()
      document.removeEventListener('visibilitychange', alCambiarVisibilidad)
    },
  }
}
