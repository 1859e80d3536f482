import type { BaseDatos } from './database/base.ts'
import { BaseAusente, ErrorDeBase } from './database/errores.ts'

/** How the database says that it has no room left. */
const SIN_LUGAR = '53100'
const RONDA_MS = 60_000
/** Several may ask at the same time, and anybody can. */
const FRESCA_MS = 5_000

/**
 * Takes new room on the disk and gives it back, as the next orders will: while a full disk refuses them all, everything
 * else goes on answering.
 */
const prueba = `truncate auth.salud;
  insert into auth.salud select repeat('x', 1900) from generate_series(1, 400)`

class VueltaAtras extends Error {}

/** Knows whether orders can be stored, and tells whoever keeps the server when that changes. */
export class Salud {
  readonly #base: BaseDatos
  readonly #ronda: NodeJS.Timeout
  #estado: Promise<boolean> | null = null
  #desde = 0
  #avisado = false

  constructor(base: BaseDatos) {
    this.#base = base
    this.#ronda = setInterval(() => void this.guardaPedidos(), RONDA_MS).unref()
  }

  guardaPedidos(): Promise<boolean> {
    if (!this.#estado || Date.now() - this.#desde > FRESCA_MS) {
      this.#desde = Date.now()
      this.#estado = this.#probar()
    }
    return this.#estado
  }

  cerrar(): void {
    clearInterval(this.#ronda)
  }

  async #probar(): Promise<boolean> {
    try {
      await this.#base.transaccion(async (tx) => {
        await tx.ejecutar(prueba)
        throw new VueltaAtras()
      })
    } catch (causa) {
      // Told by the connection itself.
      if (causa instanceof BaseAusente) return false
      if (!(causa instanceof VueltaAtras)) {
        if (!this.#avisado) console.error(describir(causa))
        this.#avisado = true
        return false
      }
    }
    if (this.#avisado) console.error('Orders can be stored again.')
    this.#avisado = false
    return true
  }
}

function describir(causa: unknown): string {
  return causa instanceof ErrorDeBase && causa.code === SIN_LUGAR
    ? 'THE DISK IS FULL: no order can be stored until there is room.'
    : `NO ORDER CAN BE STORED: ${causa instanceof Error ? causa.message : causa}`
}
