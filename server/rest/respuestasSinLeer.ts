import type { EventEmitter } from 'node:events'

/** A caller's end of a connection: closed when the answer has gone out, or never will. */
interface Salida extends EventEmitter {
  readonly closed: boolean
  destroy(): unknown
}

interface Respuesta {
  readonly salida: Salida
  readonly quien: string
  readonly largo: number
}

/**
 * Bounds what the memory holds for callers: answers that they do not read, and what they have sent and waits for the
 * database. One caller gets no more until he has read; when many together have too much waiting, whoever has the most
 * loses the oldest: those who read are through before it is their turn.
 */
export class RespuestasSinLeer {
  readonly #maximo: number
  readonly #maximoPorPersona: number
  readonly #pendientes = new Set<Respuesta>()
  #largo = 0

  constructor(maximo = 250_000_000, maximoPorPersona = 60_000_000) {
    this.#maximo = maximo
    this.#maximoPorPersona = maximoPorPersona
  }

  /** Whether so much waits for the caller already that preparing more would be wasted. */
  debeLeer(quien: string): boolean {
    let suyo = 0
    for (const respuesta of this.#pendientes) if (respuesta.quien === quien) suyo += respuesta.largo
    return suyo > this.#maximoPorPersona
  }

  anotar(salida: Salida, quien: string, largo: number): void {
    // A caller who hung up while the answer was made ready never says so again: the answer would count for ever.
    if (salida.closed) return
    const respuesta = { salida, quien, largo }
    this.#pendientes.add(respuesta)
    this.#largo += largo
    salida.once('close', () => this.#soltar(respuesta))
    while (this.#largo > this.#maximo) this.#cortar()
  }

  #soltar(respuesta: Respuesta): void {
    if (this.#pendientes.delete(respuesta)) this.#largo -= respuesta.largo
  }

  #cortar(): void {
    const porPersona = Map.groupBy(this.#pendientes, ({ quien }) => quien)
    const suma = (suyas: readonly Respuesta[]): number => suyas.reduce((total, { largo }) => total + largo, 0)
    const [peor] = [...porPersona.values()].sort((a, b) => suma(b) - suma(a))
    const masVieja = peor?.[0]
    if (!masVieja) return
    this.#soltar(masVieja)
    masVieja.salida.destroy()
  }
}
