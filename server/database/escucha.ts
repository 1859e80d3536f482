import { setTimeout as pausa } from 'node:timers/promises'
import { Client } from 'pg'
import { citar } from './citar.ts'
import { configuracion, type Destino, prepararSesion } from './conexion.ts'
import { BaseAusente, traducir } from './errores.ts'

interface Oyente {
  alAvisar(contenido: string): void
  alVolver(): void
}

const entreIntentosMs = [50, 100, 200, 500, 1_000]

/**
 * A connection of its own that hears what the database tells, and that comes back by itself when it is lost. It is
 * also the one that is always free to end a statement on another.
 */
export class Escucha {
  readonly #destino: Destino
  readonly #oyentes = new Map<string, Oyente>()
  #cliente: Client | null = null
  #cerrada = false

  private constructor(destino: Destino) {
    this.#destino = destino
  }

  static async abrir(destino: Destino): Promise<Escucha> {
    const escucha = new Escucha(destino)
    await escucha.#conectar()
    return escucha
  }

  get abierta(): boolean {
    return this.#cliente !== null
  }

  async escuchar(canal: string, oyente: Oyente): Promise<() => void> {
    this.#oyentes.set(canal, oyente)
    await this.#pedir(`listen ${citar(canal)}`)
    return () => this.#oyentes.delete(canal)
  }

  /** Ends what that process works on, unless it has begun to write: the caller may count on that being done. */
  async interrumpir(proceso: number): Promise<void> {
    await this.#pedir(
      'select pg_cancel_backend(pid) from pg_stat_activity where pid = $1 and backend_xid is null',
      [proceso],
    ).catch(() => {})
  }

  async cerrar(): Promise<void> {
    this.#cerrada = true
    await this.#cliente?.end()
  }

  async #pedir(text: string, values?: unknown[]): Promise<void> {
    if (!this.#cliente) throw new BaseAusente()
    await this.#cliente.query({ text, ...(values ? { values } : {}) }).catch((causa) => {
      throw traducir(causa)
    })
  }

  async #conectar(): Promise<void> {
    const cliente = new Client(configuracion(this.#destino))
    cliente.on('notification', ({ channel, payload = '' }) => this.#oyentes.get(channel)?.alAvisar(payload))
    cliente.once('end', () => {
      if (cliente !== this.#cliente) return
      this.#cliente = null
      if (!this.#cerrada) void this.#volver()
    })
    try {
      await cliente.connect()
      await prepararSesion(cliente)
      for (const canal of this.#oyentes.keys()) await cliente.query(`listen ${citar(canal)}`)
    } catch (causa) {
      cliente.end().catch(() => {})
      throw traducir(causa)
    }
    this.#cliente = cliente
  }

  async #volver(): Promise<void> {
    console.error('The connection to the database is lost; trying again …')
    for (let intento = 0; !this.#cerrada && !this.#cliente; intento++) {
      await pausa(entreIntentosMs[Math.min(intento, entreIntentosMs.length - 1)])
      await this.#conectar().catch(() => {})
    }
    if (this.#cerrada) return void this.#cliente?.end()
    console.error('The database answers again.')
    for (const { alVolver } of this.#oyentes.values()) alVolver()
  }
}
