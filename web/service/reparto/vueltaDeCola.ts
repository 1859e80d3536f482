import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'
import type { ResultadoEnvio } from '@/service/reparto/enviarEstado.ts'

const ESPERA_MINIMA_MS = 500
const ESPERA_MAXIMA_MS = 60_000

export interface Enviado {
  readonly estado: EstadoPorEnviar
  readonly resultado: ResultadoEnvio
}

/** 2, 4, 8, 16 and 32 seconds, then one minute each time. */
export function esperaReintentoEstado(intentos: number): number {
  return Math.min(ESPERA_MAXIMA_MS, 2_000 * 2 ** Math.max(0, intentos - 1))
}

/** The presses whose turn it is. No wait is longer than a minute: where one is, the clock was set back. */
export function pendientesDebidos(
  cola: readonly EstadoPorEnviar[],
  ahora: number,
): readonly EstadoPorEnviar[] {
  return cola.filter(
    ({ siguienteIntento }) => siguienteIntento <= ahora || siguienteIntento > ahora + ESPERA_MAXIMA_MS,
  )
}

/** What is left to send. The queue may have changed since: a newer press stays, whatever became of the older one. */
export function aplicarResultadosCola(
  cola: readonly EstadoPorEnviar[],
  enviados: readonly Enviado[],
  ahora: number,
): readonly EstadoPorEnviar[] {
  return cola.flatMap((actual) => {
    const enviado = enviados.find(({ estado }) => estado.id === actual.id && estado.status === actual.status)
    if (!enviado) return [actual]
    const { tipo } = enviado.resultado
    if (tipo === 'listo' || tipo === 'descartado') return []
    const intentos = actual.intentos + 1
    return [{ ...actual, intentos, siguienteIntento: ahora + esperaReintentoEstado(intentos) }]
  })
}

/** How long until the queue has to be looked at again; null when nothing waits. */
export function esperaDeCola(cola: readonly EstadoPorEnviar[], ahora: number): number | null {
  if (cola.length === 0) return null
  const falta = Math.min(...cola.map(({ siguienteIntento }) => siguienteIntento)) - ahora
  return Math.min(ESPERA_MAXIMA_MS, Math.max(ESPERA_MINIMA_MS, falta))
}
