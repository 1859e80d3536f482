/** `listo`: the backend holds what is on the screen. `error`: the last attempt failed; the next change tries again. */
export type EstadoGuardado = 'listo' | 'pendiente' | 'guardando' | 'error'

interface Opciones<Valor> {
  readonly guardar: (valor: Valor) => Promise<unknown>
  /** How long people pause before their changes are sent: a burst of them is one write. */
  readonly pausaMs?: number
  readonly alCambiar?: (estado: EstadoGuardado) => void
  readonly alFallar?: (causa: unknown) => void
}

/**
 * Saves a document as it is edited, always all of it. One write at a time, since two under way could arrive in the other
 * order; and what was sent last counts as stored, not what is on the screen when the answer comes.
 */
export class GuardadoEnCadena<Valor> {
  readonly #opciones: Opciones<Valor>
  #valor: Valor
  /** What the backend holds, as text; unknown after a failure, since the write may have been done without an answer. */
  #guardado: string | null
  #reloj: ReturnType<typeof setTimeout> | undefined
  #enCamino: Promise<void> | null = null
  #estado: EstadoGuardado = 'listo'

  /** `valor` is what the backend holds now. */
  constructor(valor: Valor, opciones: Opciones<Valor>) {
    this.#valor = valor
    this.#guardado = JSON.stringify(valor)
    this.#opciones = opciones
  }

  get valor(): Valor {
    return this.#valor
  }

  get estado(): EstadoGuardado {
    return this.#estado
  }

  cambiar(valor: Valor): void {
    this.#valor = valor
    clearTimeout(this.#reloj)
    this.#reloj = undefined
    if (this.#hayCambios()) {
      this.#reloj = setTimeout(() => void this.vaciar(), this.#opciones.pausaMs ?? 1_200)
      this.#anunciar('pendiente')
    } else this.#anunciar(this.#enCamino ? 'guardando' : 'listo')
  }

  /**
   * Writes something else than a save, such as a publication, in its turn: behind a save under way, and before all that
   * follow. It gives what the backend holds then, null for nothing. What fails is thrown, and may have been done all the same:
   * the document is saved again after it.
   */
  async enTurno(escribir: () => Promise<Valor | null>): Promise<void> {
    while (this.#enCamino) await this.#enCamino
    const turno = escribir().then(
      (guardado) => {
        this.#guardado = JSON.stringify(guardado)
      },
      (causa) => {
        this.#guardado = null
        throw causa
      },
    )
    this.#enCamino = turno.catch(() => {})
    await this.#enCamino
    this.#enCamino = null
    this.cambiar(this.#valor)
    await turno
  }

  /** Sends at once what still waits, on closing or before something that needs it; true once all of it is stored. */
  async vaciar(): Promise<boolean> {
    while (this.#enCamino) await this.#enCamino
    clearTimeout(this.#reloj)
    this.#reloj = undefined
    if (!this.#hayCambios()) {
      this.#anunciar('listo')
      return true
    }
    this.#enCamino = this.#enviar()
    await this.#enCamino
    this.#enCamino = null
    return !this.#hayCambios()
  }

  async #enviar(): Promise<void> {
    const texto = JSON.stringify(this.#valor)
    this.#guardado = texto
    this.#anunciar('guardando')
    try {
      await this.#opciones.guardar(this.#valor)
    } catch (causa) {
      this.#guardado = null
      this.#opciones.alFallar?.(causa)
    }
    // Changes that came meanwhile wait for their own write, and the state tells of them already.
    if (this.#reloj !== undefined) return
    if (this.#guardado === null) this.#anunciar('error')
    else if (!this.#hayCambios()) this.#anunciar('listo')
  }

  #hayCambios(): boolean {
    return JSON.stringify(this.#valor) !== this.#guardado
  }

  #anunciar(estado: EstadoGuardado): void {
    if (estado === this.#estado) return
    this.#estado = estado
    this.#opciones.alCambiar?.(estado)
  }
}
