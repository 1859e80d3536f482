import { Oyentes } from '@/ui/Oyentes.ts'

const ENTRE_TOQUES_MS = 8_000
const DURACION_MS = 180_000

export type EstadoAlarma = 'callada' | 'suena' | 'sinPermiso'

/** Rings until somebody touches the screen, for three minutes at most. */
export class Alarma {
  readonly #sonido: HTMLAudioElement
  readonly #oyentes = new Oyentes()
  #desde: number | null = null
  /** The browser lets no page make a sound that nobody has touched yet. */
  #sinPermiso = false
  #toques: ReturnType<typeof setInterval> | undefined

  constructor(sonido: HTMLAudioElement) {
    this.#sonido = sonido
  }

  readonly leer = (): EstadoAlarma => {
    if (this.#sinPermiso) return 'sinPermiso'
    return this.#desde === null ? 'callada' : 'suena'
  }

  readonly suscribir = this.#oyentes.suscribir

  readonly sonar = (): void => {
    void this.#tocar()
    if (this.#desde !== null) return
    const desde = Date.now()
    this.#desde = desde
    this.#toques = setInterval(() => {
      if (Date.now() - desde > DURACION_MS) this.callar()
      else void this.#tocar()
    }, ENTRE_TOQUES_MS)
    this.#avisar()
  }

  readonly callar = (): void => {
    clearInterval(this.#toques)
    this.#desde = null
    this.#sonido.pause()
    this.#avisar()
  }

  /** A touch anywhere on the page. It silences the alarm, and allows the next one to sound. */
  readonly alTocarPantalla = (): void => {
    if (this.leer() === 'callada') return
    const sinPermiso = this.#sinPermiso
    // The sound may be slow to come, or be refused all the same: the next touch is a cook's again.
    this.#sinPermiso = false
    this.callar()
    if (sinPermiso) void this.#pedirPermiso()
  }

  async #tocar(): Promise<void> {
    this.#sonido.currentTime = 0
    try {
      await this.#sonido.play()
      this.#sinPermiso = false
    } catch (causa) {
      // A pause while the sound begins ends it with another error, which says nothing of permission.
      if (!(causa instanceof DOMException) || causa.name !== 'NotAllowedError') return
      this.#sinPermiso = true
    }
    this.#avisar()
  }

  async #pedirPermiso(): Promise<void> {
    this.#sonido.muted = true
    await this.#sonido.play().catch(() => {})
    this.#sonido.pause()
    this.#sonido.currentTime = 0
    this.#sonido.muted = false
  }

  #avisar(): void {
    this.#oyentes.avisar()
  }
}
