import type { BaseDatos } from '../database/base.ts'
import type { Evento } from './suscripcion.ts'

/** The JSON text of a row. It goes back to the database as it came, so that no digit is lost. */
export type FilaEnTexto = string

/** A committed change, as the table's trigger wrote it down. */
export interface Cambio {
  readonly tabla: number
  readonly evento: Evento
  /** The row as it is now, or as it was when it is gone. */
  readonly fila: FilaEnTexto
  /** Of an update: the row as it was. */
  readonly anterior: FilaEnTexto | null
}

/** A change with its place in the batch; without one when the transaction has no more of them. */
type FilaDeCola = { readonly lugar: number; readonly juntadas: number } & (
  | ({ readonly id: number } & Cambio)
  | { readonly id: null }
)

export interface Lector {
  leer(cambios: readonly Cambio[]): Promise<void>
  /** Changes were dropped: of these tables, or of nobody knows which. */
  perder(tablas?: readonly number[]): void
}

const filasPorLote = 200
const bytesPorLote = 4_000_000
/** Beyond this a screen is better served by loading afresh than by thousands of messages. */
const filasPendientes = 10_000
/** How long a server may take to read a change before it goes; one that took longer starts its screens over. */
const vidaDeCambiosMs = 60_000

const sinLeer = `from realtime.cola where transaccion = any ($1::text[]::xid8[])
  and (transaccion <> ($1::text[])[1]::xid8 or id > $2)`

/**
 * Hands the changes to its reader in the order of their commits, in batches that bound the memory. Other servers may
 * read the same queue: each keeps its own place in it.
 */
export class Cola {
  readonly #base: BaseDatos
  readonly #lector: Lector
  /** Committed transactions that were not read to their end. */
  #transacciones: string[] = []
  /** The last change read of the first of them; 0 for none. */
  #ultima = 0
  #enCurso: Promise<void> | null = null
  #dejarDeEscuchar = () => {}
  #limpieza: NodeJS.Timeout | undefined
  /** Every transaction before this one had ended when the queue was last cleaned. */
  #terminadas = '0'

  constructor(base: BaseDatos, lector: Lector) {
    this.#base = base
    this.#lector = lector
  }

  async abrir(): Promise<void> {
    this.#dejarDeEscuchar = await this.#base.escuchar(
      'realtime',
      (transaccion) => {
        this.#transacciones.push(transaccion)
        this.#enCurso ??= this.#vaciar()
      },
      () => this.#soltar(),
    )
    this.#limpieza = setInterval(() => {
      this.#limpiar().catch((causa) => console.error('Change feeds: the queue could not be cleaned.', causa))
    }, vidaDeCambiosMs)
  }

  async cerrar(): Promise<void> {
    clearInterval(this.#limpieza)
    this.#dejarDeEscuchar()
    this.#transacciones = []
    await this.#enCurso
  }

  async #vaciar(): Promise<void> {
    while (this.#transacciones.length > 0) {
      try {
        await this.#leerLote()
      } catch (causa) {
        console.error('Change feeds: a batch could not be told.', causa)
        this.#soltar()
      }
    }
    this.#enCurso = null
  }

  async #leerLote(): Promise<void> {
    const pendientes = this.#transacciones
    const lote = pendientes.slice(0, filasPorLote)
    const filas = await this.#base.consultar<FilaDeCola>(
      `with lote as materialized (
         select t.lugar, c.id, c.tabla, c.evento, c.fila, c.anterior,
           sum(octet_length(c.fila) + coalesce(octet_length(c.anterior), 0))
             over (order by t.lugar, c.id rows between unbounded preceding and 1 preceding) as antes
         from unnest($1::text[]::xid8[]) with ordinality as t (transaccion, lugar)
         left join realtime.cola c on c.transaccion = t.transaccion and (t.lugar > 1 or c.id > $2)
         order by t.lugar, c.id limit ${filasPorLote}
       )
       select lugar::int, id::float8, tabla, evento, fila, anterior, (select count(*) from lote)::int as juntadas
       from lote where coalesce(antes, 0) < ${bytesPorLote} order by lugar, id`,
      [lote, this.#ultima],
    )
    const final = filas.at(-1)
    if (!final) throw new Error('the queue gave no answer')
    const faltan = filas.some(({ id, lugar }) => id === null && (lugar > 1 || this.#ultima === 0))
    if (faltan) return this.#soltar()
    if (filas.length === filasPorLote && (await this.#desborda()))
      return this.#soltar(await this.#tablasPendientes())

    await this.#lector.leer(filas.flatMap((fila) => (fila.id === null ? [] : [fila])))
    // The connection to the database may have been lost meanwhile, and with it all that was pending.
    if (pendientes !== this.#transacciones) return
    const entero = final.juntadas === filas.length && filas.length < filasPorLote
    pendientes.splice(0, entero ? lote.length : final.lugar - 1)
    this.#ultima = entero ? 0 : (final.id ?? this.#ultima)
  }

  async #desborda(): Promise<boolean> {
    if (this.#transacciones.length > filasPendientes) return true
    const [fila] = await this.#base.consultar<{ pendientes: number }>(
      `select count(*)::int as pendientes from (select ${sinLeer} limit ${filasPendientes + 1}) p`,
      [this.#transacciones, this.#ultima],
    )
    return (fila?.pendientes ?? 0) > filasPendientes
  }

  async #tablasPendientes(): Promise<number[]> {
    const filas = await this.#base.consultar<{ tabla: number }>(`select distinct tabla ${sinLeer}`, [
      this.#transacciones,
      this.#ultima,
    ])
    return filas.map(({ tabla }) => tabla)
  }

  /** Gives up what is pending and says so, rather than falling behind or losing it in silence. */
  #soltar(tablas?: readonly number[]): void {
    this.#transacciones = []
    this.#ultima = 0
    this.#lector.perder(tablas)
  }

  /** Deletes what had been committed the last time: every server has been told of it since. */
  async #limpiar(): Promise<void> {
    const [fila] = await this.#base.consultar<{ terminadas: string }>(
      `with leidas as (delete from realtime.cola where transaccion < $1::text::xid8)
       select pg_snapshot_xmin(pg_current_snapshot())::text as terminadas`,
      [this.#terminadas],
    )
    if (fila) this.#terminadas = fila.terminadas
  }
}
