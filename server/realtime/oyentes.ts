import type { BaseDatos } from '../database/base.ts'
import type { Oyente, Suscripcion } from './suscripcion.ts'

/** Who listens to which table. The database is told too: only the changes of these tables enter the queue. */
export class Oyentes {
  readonly #base: BaseDatos
  readonly #porTabla = new Map<number, Set<Suscripcion>>()

  constructor(base: BaseDatos) {
    this.#base = base
  }

  /** Once this has resolved, no committed change is missed. */
  async agregar(suscripciones: readonly Suscripcion[]): Promise<void> {
    if (suscripciones.length === 0) return
    const nuevas: number[] = []
    for (const suscripcion of suscripciones) {
      for (const tabla of suscripcion.tablas) {
        const oyentes = this.#porTabla.get(tabla)
        if (oyentes) oyentes.add(suscripcion)
        else {
          this.#porTabla.set(tabla, new Set([suscripcion]))
          nuevas.push(tabla)
        }
      }
    }
    // Both are asked for at once, so that whoever subscribes next to the same table waits behind them.
    await Promise.all([
      this.#base.consultar('select realtime.hacer_audible(oid) from unnest($1::oid[]) oid', [nuevas]),
      this.#anunciar(),
    ])
  }

  quitar(suscripciones: readonly Suscripcion[]): void {
    let callada = false
    for (const suscripcion of suscripciones) {
      for (const tabla of suscripcion.tablas) {
        const oyentes = this.#porTabla.get(tabla)
        oyentes?.delete(suscripcion)
        if (oyentes?.size === 0) callada = this.#porTabla.delete(tabla)
      }
    }
    // Nobody waits for this: a table that stays on the list costs its writers a little and nothing else.
    if (callada) this.#anunciar().catch(() => {})
  }

  de(tabla: number): readonly Suscripcion[] {
    return [...(this.#porTabla.get(tabla) ?? [])]
  }

  reiniciar(motivo: string, tablas: readonly number[] = [...this.#porTabla.keys()]): void {
    const afectados = new Set<Oyente>()
    for (const tabla of tablas) for (const { oyente } of this.de(tabla)) afectados.add(oyente)
    for (const oyente of afectados) oyente.reiniciar(motivo)
  }

  async #anunciar(): Promise<void> {
    const lista = [...this.#porTabla.keys()].map((tabla) => `${tabla},`).join('')
    await this.#base.consultar(`select set_config('realtime.escuchadas', $1, false)`, [`,${lista}`])
  }
}
