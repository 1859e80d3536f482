import { crearRecargador } from '@/core/cambios/crearRecargador.ts'

interface ProgramadorRecarga {
  /** Another request before it runs sets the time anew. */
  pedir(esperaMs?: number): void
  detener(): void
}

/** Runs the kitchen's refresh once for many requests, and never twice at the same time. */
export function programadorRecarga(tarea: () => Promise<void>): ProgramadorRecarga {
  const recargador = crearRecargador(tarea)
  return {
    pedir: (esperaMs = 300) => recargador.pedirEn(esperaMs),
    detener: recargador.cancelar,
  }
}
