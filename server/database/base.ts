import type { PGlite, Results, Transaction } from '@electric-sql/pglite'
import type { Identidad } from '../identidad.ts'
import { abrirMotor } from './motor.ts'

const entreResguardosMs = 5 * 60_000

/** Runs statements, either each on its own or inside one transaction. */
export interface Ejecutor {
  /** One statement; values are always bound. */
  consultar<Fila>(texto: string, valores?: readonly unknown[]): Promise<Fila[]>
  /** Several statements without values: scripts of our own, never outside input. */
  ejecutar(guion: string): Promise<void>
}

/** A refusal of the database, with the fields that the hosted service hands on to its callers. */
export interface ErrorDeBase extends Error {
  readonly code: string
  readonly detail?: string
  readonly hint?: string
}

export function esErrorDeBase(causa: unknown): causa is ErrorDeBase {
  return causa instanceof Error && 'severity' in causa && 'code' in causa && typeof causa.code === 'string'
}

/**
 * The embedded PostgreSQL. It has one connection: transactions run one after the other, so a transaction
 * never waits for anything but the database.
 */
export class BaseDatos implements Ejecutor {
  readonly #motor: PGlite
  readonly #relojDeResguardo: NodeJS.Timeout

  private constructor(motor: PGlite) {
    this.#motor = motor
    // The embedded engine has no process of its own for this: without it the log of changes grows for ever, and a
    // start after a crash takes as long as the log is.
    this.#relojDeResguardo = setInterval(
      () => void this.ejecutar('checkpoint').catch(() => {}),
      entreResguardosMs,
    )
    this.#relojDeResguardo.unref()
  }

  /** Opens the database in a folder, making it the first time; `memory://` is one that is gone when closed. */
  static async abrir(carpeta: string): Promise<BaseDatos> {
    const motor = await abrirMotor(carpeta)
    // Without the last one, a limited read of a large table starts wherever the read before it stopped.
    await motor.exec(
      `set timezone = 'UTC'; set search_path = public, extensions; set synchronize_seqscans = off`,
    )
    return new BaseDatos(motor)
  }

  consultar<Fila>(texto: string, valores: readonly unknown[] = []): Promise<Fila[]> {
    return filas<Fila>(this.#motor.query(texto, [...valores]))
  }

  async ejecutar(guion: string): Promise<void> {
    await this.#motor.exec(guion)
  }

  /** All or nothing, with the rights of the server itself. */
  transaccion<T>(trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    return this.#motor.transaction((tx) => trabajo(ejecutorDe(tx)))
  }

  /** All or nothing, with the rights of the caller: the row policies see the caller's role, claims and headers. */
  comoPersona<T>(identidad: Identidad, trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    return this.#motor.transaction(async (tx) => {
      await tx.query(
        `select set_config('request.jwt.claims', $1, true), set_config('request.headers', $2, true),
                set_config('request.method', $3, true), set_config('request.path', $4, true),
                set_config('role', $5, true)`,
        [
          JSON.stringify(identidad.reclamos),
          JSON.stringify(identidad.cabeceras),
          identidad.metodo,
          identidad.ruta,
          identidad.rol,
        ],
      )
      return trabajo(ejecutorDe(tx))
    })
  }

  /** Calls back for every notification on the channel, after the transaction that sent it has committed. */
  escuchar(canal: string, oyente: (contenido: string) => void): Promise<() => Promise<void>> {
    return this.#motor.listen(canal, oyente)
  }

  get cerrada(): boolean {
    return this.#motor.closed
  }

  async cerrar(): Promise<void> {
    clearInterval(this.#relojDeResguardo)
    if (!this.#motor.closed) await this.#motor.close()
  }
}

function ejecutorDe(tx: Transaction): Ejecutor {
  return {
    consultar: <Fila>(texto: string, valores: readonly unknown[] = []) =>
      filas<Fila>(tx.query(texto, [...valores])),
    ejecutar: async (guion) => {
      await tx.exec(guion)
    },
  }
}

async function filas<Fila>(resultado: Promise<Results<unknown>>): Promise<Fila[]> {
  return (await resultado).rows as Fila[]
}
