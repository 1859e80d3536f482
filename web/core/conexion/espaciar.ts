interface TareaEspaciada {
  pedir(): void
  /** Drops what waits; the next request runs at once. */
  cancelar(): void
}

/**
 * Runs `tarea` as soon as it is asked for, yet never twice within `entreMs`: what is asked for meanwhile runs once,
 * at the end of the pause.
 */
export function espaciar(tarea: () => unknown, entreMs: number): TareaEspaciada {
  // By `performance.now()`, since a tablet may correct its time of day by hours once it is on line.
  let ultima = Number.NEGATIVE_INFINITY
  let espera: ReturnType<typeof setTimeout> | undefined

  function correr() {
    espera = undefined
    ultima = performance.now()
    tarea()
  }
  return {
    pedir() {
      if (espera !== undefined) return
      const falta = ultima + entreMs - performance.now()
      if (falta > 0) espera = setTimeout(correr, falta)
      else correr()
    },
    cancelar() {
      clearTimeout(espera)
      espera = undefined
      ultima = Number.NEGATIVE_INFINITY
    },
  }
}
