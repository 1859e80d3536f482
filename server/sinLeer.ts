import type { EventEmitter } from 'node:events'

/** A caller's end of a connection: closed when all has gone out, or never will. */
interface Salida extends EventEmitter {
  readonly closed: boolean
  destroy(): unknown
}

interface Pendiente {
  readonly quien: string
  largo: number
}

/**
 * Bounds what the memory holds for callers, all of it together: answers, pages and notices that they do not read, and
 * what they have sent and waits for its turn. One caller gets no more until he has read; when many together have too
 * much waiting, whoever has the most loses his largest.
 */
export class SinLeer {
  readonly #maximo: number
  readonly #maximoPorPersona: number
  readonly #pendientes = new Map<Salida, Pendiente>()
  readonly #porPersona = new Map<string, number>()
  #largo = 0

  constructor(maximo = 250_000_000, maximoPorPersona = 60_000_000) {
    this.#maximo = maximo
    this.#maximoPorPersona = maximoPorPersona
  }

  /** Whether so much waits for the caller already that preparing more would be wasted. */
  debeLeer(quien: string): boolean {
    return (this.#porPersona.get(quien) ?? 0) > this.#maximoPorPersona
  }

  conoce(salida: Salida): boolean {
    return this.#pendientes.has(salida)
  }

  /** So much more is held for this end of a connection, until it closes. */
  anotar(salida: Salida, quien: string, largo: number): void {
    this.medir(salida, quien, largo + (this.#pendientes.get(salida)?.largo ?? 0))
  }

  /** So much is held for this end of a connection now. */
  medir(salida: Salida, quien: string, largo: number): void {
    // A caller who hung up while the answer was made ready never says so again: the answer would count for ever.
    if (salida.closed) return
    let pendiente = this.#pendientes.get(salida)
    if (!pendiente) {
      if (largo === 0) return
      pendiente = { quien, largo: 0 }
      this.#pendientes.set(salida, pendiente)
      salida.once('close', () => this.#soltar(salida))
    }
    this.#sumar(pendiente, largo - pendiente.largo)
    while (this.#largo > this.#maximo) this.#cortar()
  }

  #sumar(pendiente: Pendiente, largo: number): void {
    pendiente.largo += largo
    this.#largo += largo
    const suyo = (this.#porPersona.get(pendiente.quien) ?? 0) + largo
    if (suyo > 0) this.#porPersona.set(pendiente.quien, suyo)
    else this.#porPersona.delete(pendiente.quien)
  }

  #soltar(salida: Salida): void {
    const pendiente = this.#pendientes.get(salida)
    if (!pendiente) return
    this.#pendientes.delete(salida)
    this.#sumar(pendiente, -pendiente.largo)
  }

  #cortar(): void {
    const [peor] = [...this.#porPersona].reduce((a, b) => (b[1] > a[1] ? b : a))
    const suyas = [...this.#pendientes].filter(([, { quien }]) => quien === peor)
    const [mayor] = suyas.reduce((a, b) => (b[1].largo > a[1].largo ? b : a))
    this.#soltar(mayor)
    mayor.destroy()
  }
}
