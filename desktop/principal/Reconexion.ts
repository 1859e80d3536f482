import type { Pedir, Ventana } from '../cascaron/Cascaron.ts'
import { pedirHastaElFinal } from '../direccion/pedirHastaElFinal.ts'

const REINTENTO_MS = 30_000
const REAVISO_MS = 15 * 60_000
const LIMITE_SONDEO_MS = 5_000

interface Enlaces {
  readonly currentOrigin: () => string | null
  readonly ventana: () => Ventana | null
  readonly pedir: Pedir
}

/** While the page runs from the local copy, finds out when the online one answers again, and says so once. */
export class Reconexion {
  readonly #enlaces: Enlaces
  #reintento: NodeJS.Timeout | undefined
  #copiaLocal = false
  #avisado = false
  #siguienteAviso = 0

  constructor(enlaces: Enlaces) {
    this.#enlaces = enlaces
  }

  get copiaLocal(): boolean {
    return this.#copiaLocal
  }

  readonly alNavegar = (deCopia: boolean): void => {
    this.#copiaLocal = deCopia
    this.#avisado = false
    if (deCopia) this.#iniciarReintento()
    else this.#detenerReintento()
  }

  /** Puts the notice off, for somebody who is in the middle of a sale. */
  posponer(): void {
    this.#avisado = false
    this.#siguienteAviso = Date.now() + REAVISO_MS
  }

  #iniciarReintento(): void {
    this.#reintento ??= setInterval(() => void this.#sondear(), REINTENTO_MS).unref()
  }

  #detenerReintento(): void {
    clearInterval(this.#reintento)
    this.#reintento = undefined
  }

  async #sondear(): Promise<void> {
    const origen = this.#enlaces.currentOrigin()
    if (!origen || !this.#porAvisar() || Date.now() < this.#siguienteAviso) return
    try {
      const sondeo = { method: 'GET', limiteMs: LIMITE_SONDEO_MS } as const
      const { respuesta } = await pedirHastaElFinal(this.#enlaces.pedir, `${origen}/healthz`, sondeo)
      // The page may have gone online by itself meanwhile.
      const ventana = respuesta.ok ? this.#porAvisar() : null
      if (!ventana) return
      this.#avisado = true
      ventana.enviar('volvioInternet', null)
    } catch {
      // Still no network: the next tick tries again.
    }
  }

  /** The window, if it runs from the local copy and has not been told yet; else null. */
  #porAvisar(): Ventana | null {
    return this.#copiaLocal && !this.#avisado ? this.#enlaces.ventana() : null
  }
}
