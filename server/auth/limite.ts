import { createHash } from 'node:crypto'
import type { Ejecutor } from '../database/base.ts'

/**
 * Counts what happens under a key within a window that begins with its first event. The counts lie in the
 * database: another process, or this one after a restart, goes on counting.
 */
export class Limite {
  readonly #base: Ejecutor
  readonly #nombre: string
  readonly #maximo: number
  readonly #ventana: number

  constructor(base: Ejecutor, nombre: string, maximo: number, ventanaEnSegundos: number) {
    this.#base = base
    this.#nombre = nombre
    this.#maximo = maximo
    this.#ventana = ventanaEnSegundos
  }

  /** Counts one more and answers 0; where the window is full, counts nothing and answers the seconds until it ends. */
  async contar(clave: string): Promise<number> {
    const propia = this.#clave(clave)
    // Counting and judging are one statement, so that no two that come at once pass as one. Each removes a few old
    // rows on the way: the table never holds much more than what counts.
    const contadas = await this.#base.consultar(
      `with vencidas as (
         delete from auth.limites where clave in (
           select clave from auth.limites where hasta < now() and clave <> $1 order by hasta limit 3
           for update skip locked)
       )
       insert into auth.limites as l (clave, veces, hasta) values ($1, 1, now() + make_interval(secs => $3))
       on conflict (clave) do update set
         veces = case when l.hasta <= now() then 1 else l.veces + 1 end,
         hasta = case when l.hasta <= now() then excluded.hasta else l.hasta end
       where l.hasta <= now() or l.veces < $2
       returning veces`,
      [propia, this.#maximo, this.#ventana],
    )
    if (contadas.length > 0) return 0
    const [fila] = await this.#base.consultar<{ espera: number }>(
      'select ceil(extract(epoch from hasta - now()))::int as espera from auth.limites where clave = $1',
      [propia],
    )
    return Math.max(1, fila?.espera ?? 1)
  }

  /** Takes back one event that turned out not to count. */
  async devolver(clave: string): Promise<void> {
    await this.#base.consultar('update auth.limites set veces = greatest(veces - 1, 0) where clave = $1', [
      this.#clave(clave),
    ])
  }

  async olvidar(clave: string): Promise<void> {
    await this.#base.consultar('delete from auth.limites where clave = $1', [this.#clave(clave)])
  }

  /** Hashed, since keys come from outside in any length. */
  #clave(clave: string): string {
    return createHash('sha256').update(`${this.#nombre} ${clave}`).digest('base64url')
  }
}
