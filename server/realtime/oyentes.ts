import { esDeOtro } from './persona.ts'
import type { Oyente, Suscripcion } from './suscripcion.ts'

/** Who listens to which table. */
export class Oyentes {
  readonly #porTabla = new Map<number, Set<Suscripcion>>()

  agregar(suscripciones: readonly Suscripcion[]): void {
    for (const suscripcion of suscripciones) {
      for (const tabla of suscripcion.tablas) {
        const oyentes = this.#porTabla.get(tabla) ?? new Set()
        this.#porTabla.set(tabla, oyentes.add(suscripcion))
      }
    }
  }

  quitar(suscripciones: readonly Suscripcion[]): void {
    for (const suscripcion of suscripciones) {
      for (const tabla of suscripcion.tablas) this.#porTabla.get(tabla)?.delete(suscripcion)
    }
  }

  de(tabla: number): readonly Suscripcion[] {
    return [...(this.#porTabla.get(tabla) ?? [])]
  }

  /**
   * Has those who listen to the tables start over, unless they belong to another team than the changes that were
   * missed.
   */
  reiniciar(
    motivo: string,
    tablas: readonly number[] = [...this.#porTabla.keys()],
    equipo: string | null = null,
  ): void {
    const afectados = new Set<Oyente>()
    for (const tabla of tablas) {
      for (const { oyente } of this.de(tabla)) if (!esDeOtro(oyente.persona, equipo)) afectados.add(oyente)
    }
    for (const oyente of afectados) oyente.reiniciar(motivo)
  }
}
