import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'

export interface PuntoRegistrado extends Punto {
  /** When the device was there, in ISO 8601. */
  readonly at: string
}

type EnviarPunto = (punto: PuntoRegistrado, ids: readonly string[]) => Promise<boolean>

const INTERVALO_MS = 6_000

/** Sends the newest position, never two at once and never more often than every few seconds; older ones are dropped. */
export class EnviadorUbicacion {
  readonly #enviar: EnviarPunto
  readonly #intervaloMs: number
  readonly #reloj: () => number
  #punto: PuntoRegistrado | null = null
  #enviando = false
  #ultimoEnvio = 0

  constructor(enviar: EnviarPunto, intervaloMs = INTERVALO_MS, reloj: () => number = ahoraServidor) {
    this.#enviar = enviar
    this.#intervaloMs = intervaloMs
    this.#reloj = reloj
  }

  get pendiente(): boolean {
    return this.#punto !== null
  }

  registrar(lat: number, lng: number): void {
    this.#punto = { lat, lng, at: new Date(this.#reloj()).toISOString() }
  }

  /** Drops the last position: the next customer is not to learn where the driver was before. */
  olvidar(): void {
    this.#punto = null
  }

  async intentar(
    ids: readonly string[],
  ): Promise<'sin_punto' | 'sin_entregas' | 'espera' | 'enviado' | 'fallo'> {
    const punto = this.#punto
    if (!punto) return 'sin_punto'
    if (ids.length === 0) return 'sin_entregas'
    // Without a sign, since the clock may have been set back.
    const desdeElUltimo = Math.abs(this.#reloj() - this.#ultimoEnvio)
    if (this.#enviando || desdeElUltimo < this.#intervaloMs) return 'espera'
    this.#enviando = true
    const llego = await this.#enviar(punto, ids).catch(() => false)
    this.#enviando = false
    if (!llego) return 'fallo'
    this.#ultimoEnvio = this.#reloj()
    if (this.#punto === punto) this.#punto = null
    return 'enviado'
  }
}
