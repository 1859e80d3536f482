import { Espacio } from '../cupos/espacio.ts'
import { bytesPorHilo, HiloAusente, type Obrero, type Pedido, SinMemoria } from './obrero.ts'

const hilosPorFuncion = 4
const silencioMortal = 10_000
const ocioDeSobra = 60_000
const ocioDeTodos = 600_000

/**
 * The threads of one function. Requests get a thread to themselves while there are few of them, so that one
 * that never lets go or eats its memory takes no other along.
 */
export class Equipo {
  #obreros: Obrero[] = []
  /** What the threads have to read, shared out by caller. */
  readonly #porLeer = new Espacio(hilosPorFuncion * bytesPorHilo)
  #retirado = false
  readonly #contratar: () => Obrero
  readonly #hayLugar: () => boolean

  /** `hayLugar` tells whether all functions together may have one more thread. */
  constructor(contratar: () => Obrero, hayLugar: () => boolean) {
    this.#contratar = contratar
    this.#hayLugar = hayLugar
  }

  get hilos(): number {
    return this.#obreros.filter(({ terminado }) => !terminado).length
  }

  async atender(pedido: Pedido): Promise<Response> {
    const devolver = this.#porLeer.tomar(pedido.quien, pedido.cuerpo.length)
    if (!devolver) throw new SinMemoria()
    try {
      for (;;) {
        try {
          return await this.#elegir(pedido).atender(pedido)
        } catch (causa) {
          if (!(causa instanceof HiloAusente)) throw causa
        }
      }
    } finally {
      devolver()
    }
  }

  /** Ends threads that are stuck or no longer needed. To be called every now and then. */
  revisar(): void {
    const sobrantes = this.#obreros.filter((obrero, orden) => {
      if (obrero.terminado || obrero.acapara || obrero.silencio > silencioMortal) return true
      return obrero.enCurso === 0 && (this.#retirado || obrero.ocio > (orden > 0 ? ocioDeSobra : ocioDeTodos))
    })
    this.#obreros = this.#obreros.filter((obrero) => !sobrantes.includes(obrero))
    for (const obrero of sobrantes) void obrero.terminar()
  }

  /** Ends a thread beside the first that has nothing to do, so that another function may have one. False where there is none. */
  ceder(): boolean {
    const ocioso = this.#obreros.find(
      ({ terminado, enCurso }, orden) => orden > 0 && !terminado && enCurso === 0,
    )
    void ocioso?.terminar()
    return ocioso !== undefined
  }

  /** Lets the threads end once they have finished what is under way, because the function's sources have changed. */
  retirar(): void {
    this.#retirado = true
  }

  get vacio(): boolean {
    return this.#retirado && this.#obreros.length === 0
  }

  async cerrar(): Promise<void> {
    await Promise.all(this.#obreros.map((obrero) => obrero.terminar()))
  }

  #elegir(pedido: Pedido): Obrero {
    const disponibles = this.#obreros.filter((obrero) => obrero.disponible && obrero.cabe(pedido))
    const libre = disponibles.find((obrero) => obrero.enCurso === 0)
    if (libre) return libre
    const vivos = this.#obreros.filter((obrero) => !obrero.terminado)
    if (vivos.length === 0 || (vivos.length < hilosPorFuncion && this.#hayLugar())) {
      const nuevo = this.#contratar()
      this.#obreros.push(nuevo)
      return nuevo
    }
    return (disponibles.length > 0 ? disponibles : vivos).reduce((a, b) => (b.enCurso < a.enCurso ? b : a))
  }
}
