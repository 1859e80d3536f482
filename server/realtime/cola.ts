import { setImmediate } from 'node:timers/promises'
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

interface FilaDeCola extends Cambio {
  readonly id: number
  /** The newest one in the queue. */
  readonly tope: number
}

export interface Lector {
  leer(cambios: readonly Cambio[]): Promise<void>
  /** Changes were dropped: of these tables, or of nobody knows which. */
  perder(tablas?: readonly number[]): void
}

const filasPorLote = 200
const bytesPorLote = 4_000_000
/** Beyond this a screen is better served by loading afresh than by thousands of messages. */
const filasPendientes = 10_000
/** Read rows stay in the table until so many have gathered: emptying it costs more than they do. */
const filasLeidas = 2_000

/** Hands the queue's changes to its reader in the order of their commits, in batches that bound the memory. */
export class Cola {
  readonly #base: BaseDatos
  readonly #lector: Lector
  #ultima = 0
  #leidas = 0
  #hayAvisos = false
  #enCurso: Promise<void> | null = null
  #dejarDeEscuchar = () => {}

  constructor(base: BaseDatos, lector: Lector) {
    this.#base = base
    this.#lector = lector
  }

  async abrir(): Promise<void> {
    await this.#base.ejecutar('truncate realtime.cola')
    this.#dejarDeEscuchar = await this.#base.escuchar(
      'realtime',
      () => {
        this.#hayAvisos = true
        this.#enCurso ??= this.#vaciar()
      },
      () => {
        // The queue went with the engine, and counts from one again.
        this.#ultima = 0
        this.#leidas = 0
        this.#lector.perder()
      },
    )
  }

  async cerrar(): Promise<void> {
    this.#dejarDeEscuchar()
    this.#hayAvisos = false
    await this.#enCurso
  }

  async #vaciar(): Promise<void> {
    while (this.#hayAvisos) {
      this.#hayAvisos = false
      // The embedded database answers without ever leaving the thread: requests get their turn only here.
      await setImmediate()
      try {
        await this.#leerLote()
      } catch (causa) {
        console.error('Change feeds: a batch could not be told.', causa)
        await this.#soltar().catch((otra) => console.error('Change feeds: the queue cannot be read.', otra))
      }
    }
    this.#enCurso = null
  }

  async #leerLote(): Promise<void> {
    const filas = await this.#base.consultar<FilaDeCola>(
      `select id, (select max(id) from realtime.cola) as tope, tabla, evento, fila, anterior
       from (
         select *, sum(octet_length(fila) + coalesce(octet_length(anterior), 0))
           over (order by id rows between unbounded preceding and 1 preceding) as antes
         from (select * from realtime.cola where id > $1 order by id limit ${filasPorLote}) lote
       ) pesadas
       where coalesce(antes, 0) < ${bytesPorLote}
       order by id`,
      [this.#ultima],
    )
    const ultima = filas.at(-1)
    if (!ultima) return
    if (filas.length === filasPorLote && (await this.#desborda())) return this.#soltar()
    await this.#lector.leer(filas)
    this.#ultima = ultima.id
    this.#leidas += filas.length
    if (ultima.id < ultima.tope) this.#hayAvisos = true
    else if (this.#leidas >= filasLeidas) await this.#limpiar()
  }

  async #desborda(): Promise<boolean> {
    const [fila] = await this.#base.consultar<{ pendientes: number }>(
      `select count(*)::int as pendientes
       from (select from realtime.cola where id > $1 limit ${filasPendientes + 1}) p`,
      [this.#ultima],
    )
    return (fila?.pendientes ?? 0) > filasPendientes
  }

  /** Gives up what is pending and says so, rather than falling behind or losing it in silence. */
  async #soltar(): Promise<void> {
    const tablas = await this.#base.transaccion(async (tx) => {
      const pendientes = await tx.consultar<{ tabla: number }>(
        'select distinct tabla from realtime.cola where id > $1',
        [this.#ultima],
      )
      await tx.ejecutar('truncate realtime.cola')
      return pendientes.map(({ tabla }) => tabla)
    })
    this.#leidas = 0
    this.#lector.perder(tablas)
  }

  async #limpiar(): Promise<void> {
    await this.#base.transaccion(async (tx) => {
      const pendientes = await tx.consultar('select from realtime.cola where id > $1 limit 1', [this.#ultima])
      if (pendientes.length > 0) return
      await tx.ejecutar('truncate realtime.cola')
      this.#leidas = 0
    })
  }
}
