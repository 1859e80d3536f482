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
  /** For an update, the row as it was before. */
  readonly anterior: FilaEnTexto | null
  /** The team that the row belongs to, if the project tells it. */
  readonly equipo: string | null
}

/** A change with its place in the batch; `id` is null when the transaction has no more of them. */
type FilaDeCola = { readonly lugar: number; readonly juntadas: number; readonly borrada: boolean } & (
  | ({ readonly id: number } & Cambio)
  | { readonly id: null }
)

export interface Lector {
  leer(cambios: readonly Cambio[]): Promise<void>
  /** Tells that changes were dropped: those of these tables and this team, or, without them, any. */
  perder(tablas?: readonly number[], equipo?: string | null): void
}

const filasPorLote = 200
const bytesPorLote = 4_000_000
/**
 * The most changes that may wait: beyond this a screen is better served by loading afresh than by thousands of
 * messages. Of a single team fewer may wait, since all others wait behind them.
 */
const filasPendientes = 10_000
const filasPorEquipo = 2_000
const bytesPendientes = 10_000_000
const transaccionesPendientes = 10_000
/** How long a server may take to read a change before it goes; one that took longer starts its screens over. */
const vidaDeCambiosMs = 60_000

/** Which of the changes `c` of a pending transaction `t` are yet to be told. */
const porLeer = `c.transaccion = t.transaccion and (t.lugar > 1 or c.id > $2) and not exists (
  select from unnest($3::text[], $4::int[]) as s (equipo, hasta)
  where s.equipo is not distinct from c.equipo and t.lugar <= s.hasta)`

/**
 * Hands the changes to its reader in the order of their commits, in batches that bound the memory. Other servers may
 * read the same queue: each keeps its own place in it.
 */
export class Cola {
  readonly #base: BaseDatos
  readonly #lector: Lector
  /** Committed transactions that were not read to their end. */
  #transacciones: string[] = []
  /** The last change that was read of the first pending transaction; 0 for none. */
  #ultima = 0
  /** Teams whose changes are passed over, up to the place of the last such transaction. */
  #saltadas: { readonly equipo: string | null; readonly hasta: number }[] = []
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
         select t.transaccion, t.lugar, c.id, c.tabla, c.evento, c.fila, c.anterior, c.equipo,
           sum(octet_length(c.fila) + coalesce(octet_length(c.anterior), 0))
             over (order by t.lugar, c.id rows between unbounded preceding and 1 preceding) as antes
         from unnest($1::text[]::xid8[]) with ordinality as t (transaccion, lugar)
         left join realtime.cola c on ${porLeer}
         order by t.lugar, c.id limit ${filasPorLote}
       )
       select lugar::int, id::float8, tabla, evento, fila, anterior, equipo,
         (select count(*) from lote)::int as juntadas,
         id is null and not exists (select from realtime.cola q where q.transaccion = l.transaccion) as borrada
       from lote l where coalesce(antes, 0) < ${bytesPorLote} order by lugar, id`,
      this.#desde(lote),
    )
    const final = filas.at(-1)
    if (!final) throw new Error('the queue gave no answer')
    const faltan = filas.some(({ borrada, lugar }) => borrada && (lugar > 1 || this.#ultima === 0))
    if (faltan || pendientes.length > transaccionesPendientes) return this.#soltar()
    const entero = final.juntadas === filas.length && filas.length < filasPorLote
    if (!entero && (await this.#saltarInundaciones())) return

    await this.#lector.leer(filas.flatMap((fila) => (fila.id === null ? [] : [fila])))
    // The connection to the database may have been lost meanwhile, and with it all that was pending.
    if (pendientes !== this.#transacciones) return
    const leidas = entero ? lote.length : final.lugar - 1
    pendientes.splice(0, leidas)
    this.#ultima = entero ? 0 : (final.id ?? (leidas > 0 ? 0 : this.#ultima))
    this.#saltadas = this.#saltadas.flatMap(({ equipo, hasta }) =>
      hasta > leidas ? [{ equipo, hasta: hasta - leidas }] : [],
    )
  }

  /** The values by which `porLeer` knows what was read of these transactions. */
  #desde(transacciones: readonly string[]): unknown[] {
    return [
      transacciones,
      this.#ultima,
      this.#saltadas.map(({ equipo }) => equipo),
      this.#saltadas.map(({ hasta }) => hasta),
    ]
  }

  /**
   * Passes over the pending changes of each team that has too many of them, and tells its screens to start over. All
   * others hear theirs as if nothing had been.
   */
  async #saltarInundaciones(): Promise<boolean> {
    const pendientes = this.#transacciones
    const hasta = pendientes.length
    const inundadas = await this.#base.consultar<{ equipo: string | null; tablas: number[] }>(
      `select c.equipo, json_agg(distinct c.tabla::int8) as tablas
       from unnest($1::text[]::xid8[]) with ordinality as t (transaccion, lugar)
       join realtime.cola c on ${porLeer}
       group by c.equipo
       having count(*) > case when c.equipo is null then ${filasPendientes} else ${filasPorEquipo} end
         or sum(octet_length(c.fila)) > ${bytesPendientes}`,
      this.#desde(pendientes),
    )
    if (pendientes !== this.#transacciones) return true
    for (const { equipo, tablas } of inundadas) {
      this.#saltadas.push({ equipo, hasta })
      this.#lector.perder(tablas, equipo)
    }
    return inundadas.length > 0
  }

  /** Drops all pending changes and tells the reader so, rather than falling behind or losing them in silence. */
  #soltar(): void {
    this.#transacciones = []
    this.#ultima = 0
    this.#saltadas = []
    this.#lector.perder()
  }

  /** Deletes the changes that had been committed when this last ran: every server has been told of them since. */
  async #limpiar(): Promise<void> {
    const [fila] = await this.#base.consultar<{ terminadas: string }>(
      `with leidas as (delete from realtime.cola where transaccion < $1::text::xid8)
       select pg_snapshot_xmin(pg_current_snapshot())::text as terminadas`,
      [this.#terminadas],
    )
    if (fila) this.#terminadas = fila.terminadas
  }
}
