import type { BaseDatos } from '../database/base.ts'
import { quedaLugar } from '../disco.ts'
import type { Identidad } from '../identidad.ts'
import { EnvioDiario } from './envioDiario.ts'

/**
 * The bytes of a day. A till that was offline for a weekend sends 3 MB, and a menu of 2,000 dishes has 1 MB. A team has as many accounts as it likes, and anybody can open a restaurant: new ones share what is
 * beyond an evening's sales of each, and have none of it once the disk is nearly full.
 */
const bytes = { cuenta: 250_000_000, equipo: 1_000_000_000, nuevo: 5_000_000, nuevos: 2_000_000_000 }

/** Bounds what callers write in a day: the disk is everybody's. */
export class EnvioDeHoy {
  readonly #base: Pick<BaseDatos, 'consultar' | 'equipoDe'>
  readonly #carpeta: string
  readonly #cuentas: EnvioDiario
  readonly #equipos: EnvioDiario
  readonly #nuevos: EnvioDiario
  readonly #todosLosNuevos: EnvioDiario
  /** Who is known not to be new, and never is again: a busy restaurant would ask with each of an evening's calls. */
  readonly #asentados = new Set<string>()

  constructor(base: Pick<BaseDatos, 'consultar' | 'equipoDe'>, carpeta: string, limites = bytes) {
    this.#base = base
    this.#carpeta = carpeta
    this.#cuentas = new EnvioDiario(limites.cuenta)
    this.#equipos = new EnvioDiario(limites.equipo)
    this.#nuevos = new EnvioDiario(limites.nuevo)
    this.#todosLosNuevos = new EnvioDiario(limites.nuevos)
  }

  async admite({ quien, reclamos }: Pick<Identidad, 'quien' | 'reclamos'>, largo: number): Promise<boolean> {
    if (!quien) return true
    const equipo = await this.#base.equipoDe(reclamos)
    return (
      (equipo === null || (await this.#cabeEnEquipo(equipo, largo))) && this.#cuentas.admite(quien, largo)
    )
  }

  async #cabeEnEquipo(equipo: string, largo: number): Promise<boolean> {
    if (!this.#equipos.admite(equipo, largo)) return false
    if (this.#nuevos.admite(equipo, largo) || !(await this.#esNuevo(equipo))) return true
    return this.#todosLosNuevos.admite('', largo) && quedaLugar(this.#carpeta)
  }

  async #esNuevo(equipo: string): Promise<boolean> {
    if (this.#asentados.has(equipo)) return false
    const [fila] = await this.#base.consultar<{ nuevo: boolean }>('select privado.es_nueva($1) as nuevo', [
      equipo,
    ])
    const nuevo = fila?.nuevo === true
    if (!nuevo) this.#asentados.add(equipo)
    return nuevo
  }
}
