import { BaseAusente } from './errores.ts'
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

/**
 * How long a caller waits for a place: longer than screens that have a copy of their own. The others rather wait than
 * show an error.
 */
const pacienciaMs = 30_000

/**
 * Hands out a limited number of places. No group can have more than its share; how those in a group divide it up,
 * `Rama` decides.
 */
export class Cupos<Grupo extends string> {
  readonly #total: number
  readonly #grupos: Readonly<Record<Grupo, Rama>>
  #enUso = 0

  constructor(total: number, lugares: Readonly<Record<Grupo, number>>) {
    this.#total = total
    const grupos = Object.entries<number>(lugares).map(([grupo, suyos]) => [grupo, new Rama(suyos)])
    this.#grupos = Object.fromEntries(grupos) as Record<Grupo, Rama>
  }

  /** Resolves with the function that gives the place back. Whoever gives up waiting leaves the queue. */
  async tomar({ grupo, casa, quien, senal }: Solicitante<Grupo>): Promise<() => void> {
    if (senal?.aborted) throw new BaseAusente(senal.reason)
    const nombres = [casa, quien].filter((nombre) => nombre !== undefined)
    const rama = this.#grupos[grupo].bajar(nombres)
    const entrada = Promise.withResolvers<void>()
    rama.formar(entrada.resolve)
    this.#llamar()
    const salir = () => {
      rama.dejar(entrada.resolve)
      entrada.reject(new BaseAusente())
    }
    const reloj = setTimeout(salir, pacienciaMs)
    senal?.addEventListener('abort', salir)
    try {
      await entrada.promise
    } finally {
      clearTimeout(reloj)
      senal?.removeEventListener('abort', salir)
    }
    return () => {
      this.#enUso--
      rama.ocupar(-1)
      this.#llamar()
    }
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
}
