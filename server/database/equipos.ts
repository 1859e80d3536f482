import type { Solicitante } from '../cupos/cupos.ts'
import type { Identidad, Reclamos } from '../identidad.ts'
import type { Ejecutor } from './base.ts'
import type { Grupo } from './reserva.ts'

/** How long an answer is kept: somebody who gets a post, or loses it, has the right places only this much later. */
const vigenciaMs = 60_000
const recordados = 10_000

interface Respuesta {
  readonly equipo: Promise<string | null>
  readonly hasta: number
}

/**
 * Who works for whom, as the project tells it, and whose share of the database a caller takes by that. Where the
 * project does not tell, everybody who is signed in counts for himself. An account costs nothing, so that one without
 * a post gets the visitors' places.
 */
export class Equipos {
  readonly #base: Ejecutor
  readonly #respuestas = new Map<string, Respuesta>()
  #existe: boolean | undefined

  constructor(base: Ejecutor) {
    this.#base = base
  }

  async solicitante({ rol, reclamos, quien, casa: nombrada, senal }: Identidad): Promise<Solicitante<Grupo>> {
    const casa = await this.de(reclamos)
    if (casa === null) return { grupo: 'anon', quien, senal }
    return { grupo: rol, casa: casa ?? nombrada, quien, senal }
  }

  /** Null for accounts without a team; undefined when that cannot be told. */
  async de({ role, sub }: Reclamos): Promise<string | null | undefined> {
    return role === 'authenticated' && sub && (await this.#sabeElProyecto()) ? this.#equipoDe(sub) : undefined
  }

  async #sabeElProyecto(): Promise<boolean> {
    this.#existe ??= (
      await this.#base.consultar<{ existe: boolean }>(
        `select to_regprocedure('auth_hooks.equipo(uuid)') is not null as existe`,
      )
    )[0]?.existe
    return this.#existe === true
  }

  #equipoDe(cuenta: string): Promise<string | null> {
    const sabida = this.#respuestas.get(cuenta)
    if (sabida && sabida.hasta > Date.now()) return sabida.equipo
    const equipo = this.#base
      .consultar<{ equipo: string | null }>('select auth_hooks.equipo($1) as equipo', [cuenta])
      .then(([fila]) => fila?.equipo ?? null)
    // After a failure the next caller asks again. Whoever waits for this answer is told of the failure.
    equipo.catch(() => this.#respuestas.delete(cuenta))
    if (this.#respuestas.size >= recordados) this.#respuestas.clear()
    this.#respuestas.set(cuenta, { equipo, hasta: Date.now() + vigenciaMs })
    return equipo
  }
}
