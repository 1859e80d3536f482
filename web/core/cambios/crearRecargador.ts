interface Recargador {
  /** Something changed: reload soon, together with what else changes meanwhile. */
  pedir(): void
  /** The same, after another wait than the usual one. */
  pedirEn(esperaMs: number): void
  /** Reloads without waiting. */
  ya(): void
  cancelar(): void
}

/**
 * Turns a burst of notices into one reload: `esperaMs` after the last of them, yet never later than `maxEsperaMs`
 * after the first. Two reloads never overlap, and what is asked for during one brings exactly one more.
 */
export function crearRecargador(
  recargar: () => unknown,
  { esperaMs = 400, maxEsperaMs = 2000 } = {},
): Recargador {
  let temporizador: ReturnType<typeof setTimeout> | undefined
  let primerAviso: number | null = null
  let recargando = false
  let otraVez = false
  let cancelado = false

  async function correr(): Promise<void> {
    clearTimeout(temporizador)
    primerAviso = null
    if (cancelado) return
    if (recargando) {
      otraVez = true
      return
    }
    recargando = true
    try {
      await recargar()
    } catch (causa) {
      console.error('[recarga] falló', causa)
    }
    recargando = false
    if (otraVez) {
      otraVez = false
      void correr()
    }
  }

  function pedirEn(espera: number): void {
    if (cancelado) return
    const ahora = Date.now()
    primerAviso ??= ahora
    const restante = Math.max(0, primerAviso + maxEsperaMs - ahora)
    clearTimeout(temporizador)
    temporizador = setTimeout(correr, Math.min(espera, restante))
  }

  return {
    pedir: () => pedirEn(esperaMs),
    pedirEn,
    ya() {
      void correr()
    },
    cancelar() {
      cancelado = true
      clearTimeout(temporizador)
    },
  }
}
