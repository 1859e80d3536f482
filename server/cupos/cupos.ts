import { Rama } from './rama.ts'

/** Who wants a place. Callers whom nobody can tell apart have no name, and count for their group alone. */
export interface Solicitante<Grupo> {
  readonly grupo: Grupo
  /** Those who count together, such as the staff of a restaurant. */
  readonly casa?: string | undefined
  readonly quien?: string | undefined
  /** Tells that the caller has gone away. */
  readonly senal?: AbortSignal | undefined
}

/** No place was free for so long that the caller had better come again. */
export class SinLugar extends Error {
  constructor(causa?: unknown) {
    super('Too many are waiting, try again', { cause: causa })
  }
}

/**
 * How long a caller waits for a place: longer than screens that have a copy of their own. The others rather wait than
 * show an error.
 */
const pacienciaMs = 30_000

/** How long it counts who has used how much. */
const memoriaMs = 60_000

/**
 * Hands out a limited number of places, for whatever would hold everybody up if all did it at once: the database,
 * pictures, passwords. No group can have more than its share; how those in a group divide it up, `Rama` decides.
 */
export class Cupos<Grupo extends string> {
  readonly #total: number
  readonly #grupos: Readonly<Record<Grupo, Rama>>
  readonly #reloj: () => number
  #enUso = 0
  #desde: number

  constructor(total: number, lugares: Readonly<Record<Grupo, number>>, reloj = () => performance.now()) {
    this.#total = total
    const grupos = Object.entries<number>(lugares).map(([grupo, suyos]) => [grupo, new Rama(suyos)])
    this.#grupos = Object.fromEntries(grupos) as Record<Grupo, Rama>
    this.#reloj = reloj
    this.#desde = reloj()
  }

  /** Does the work as soon as there is a place for it. */
  async conLugar<T>(de: Solicitante<Grupo>, trabajo: () => Promise<T>): Promise<T> {
    const rama = await this.#entrar(de)
    const desde = this.#reloj()
    try {
      return await trabajo()
    } finally {
      this.#enUso--
      rama.soltar(this.#reloj() - desde)
      this.#llamar()
    }
  }

  /** Resolves with the branch in which the caller has his place. Whoever gives up waiting leaves the queue. */
  async #entrar({ grupo, casa, quien, senal }: Solicitante<Grupo>): Promise<Rama> {
    if (senal?.aborted) throw new SinLugar(senal.reason)
    this.#olvidar()
    const nombres = [casa, quien].filter((nombre) => nombre !== undefined)
    const rama = this.#grupos[grupo].bajar(nombres)
    const entrada = Promise.withResolvers<void>()
    rama.formar(entrada.resolve)
    this.#llamar()
    const salir = () => {
      rama.dejar(entrada.resolve)
      entrada.reject(new SinLugar())
    }
    const reloj = setTimeout(salir, pacienciaMs)
    senal?.addEventListener('abort', salir)
    try {
      await entrada.promise
    } finally {
      clearTimeout(reloj)
      senal?.removeEventListener('abort', salir)
    }
    return rama
  }

  /** Lets in whoever is next, the group with the fewest places first. */
  #llamar(): void {
    if (this.#enUso === this.#total) return
    const grupos = Object.values<Rama>(this.#grupos).sort((uno, otro) => uno.ocupados - otro.ocupados)
    for (const grupo of grupos) {
      const siguiente = grupo.siguiente()
      if (!siguiente) continue
      this.#enUso++
      siguiente.pasar()
      return
    }
  }

  #olvidar(): void {
    const ahora = this.#reloj()
    if (ahora - this.#desde < memoriaMs) return
    this.#desde = ahora
    for (const grupo of Object.values<Rama>(this.#grupos)) grupo.olvidar()
  }
}
