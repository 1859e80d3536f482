import type { Persona } from './persona.ts'
import type { Oyente, Suscripcion } from './suscripcion.ts'
import type { Trama } from './trama.ts'

/** What a channel needs of its socket. `carga` is JSON text already. */
export interface Salida {
  enviar(sobre: Omit<Trama, 'carga'>, carga: string): void
  alTerminar(canal: Canal): void
}

/** The longest time that a timer can hold; a key that lives for years is simply looked at again. */
const esperaMaxima = 2 ** 31 - 1

/** A topic that a client has joined, and as whom. */
export class Canal implements Oyente {
  readonly tema: string
  readonly refUnion: string | null
  /** The length of the message that joined the channel. */
  readonly largo: number
  readonly #salida: Salida
  suscripciones: readonly Suscripcion[] = []
  #persona: Persona
  #vencimiento: NodeJS.Timeout | undefined

  constructor(salida: Salida, tema: string, refUnion: string | null, persona: Persona, largo: number) {
    this.#salida = salida
    this.tema = tema
    this.refUnion = refUnion
    this.largo = largo
    this.#persona = persona
    this.#vigilarVencimiento()
  }

  get persona(): Persona {
    return this.#persona
  }

  renovar(persona: Persona): void {
    this.#persona = persona
    this.#vigilarVencimiento()
  }

  contar(ids: readonly number[], cambio: string): void {
    this.#enviar('postgres_changes', `{"ids":${JSON.stringify(ids)},"data":${cambio}}`)
  }

  avisar(status: 'ok' | 'error', message: string): void {
    const channel = this.tema.replace(/^realtime:/, '')
    this.#enviar('system', JSON.stringify({ extension: 'postgres_changes', status, message, channel }))
  }

  /**
   * Ends the channel with an error and not with a close: the library then joins again by itself, with the token
   * it has by then. After a close a kitchen's screen would stay silent for good.
   */
  reiniciar(motivo: string): void {
    this.avisar('error', motivo)
    const { tema, refUnion } = this
    this.#salida.enviar({ refUnion, ref: refUnion, tema, evento: 'phx_error' }, JSON.stringify(motivo))
    this.#salida.alTerminar(this)
  }

  cerrar(): void {
    clearTimeout(this.#vencimiento)
  }

  #vigilarVencimiento(): void {
    clearTimeout(this.#vencimiento)
    const falta = this.#persona.vence - Date.now()
    this.#vencimiento = setTimeout(
      () => (falta > esperaMaxima ? this.#vigilarVencimiento() : this.reiniciar('Access token has expired')),
      Math.min(falta, esperaMaxima),
    )
  }

  #enviar(evento: string, carga: string): void {
    this.#salida.enviar({ refUnion: null, ref: null, tema: this.tema, evento }, carga)
  }
}
