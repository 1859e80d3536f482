import { hash } from 'node:crypto'
import { type ClientBase, type ClientConfig, types } from 'pg'
import { traducir } from './errores.ts'

/** Where the database is and as whom it is asked, in the words of the client library. */
export type Destino = Readonly<
  Pick<ClientConfig, 'connectionString' | 'host' | 'port' | 'user' | 'password' | 'database' | 'ssl'>
>

/** Reads a `bigint`, such as a count, as a number, as the answers of the hosted service have it. */
const lectores = new Map<number, (texto: string) => unknown>([[types.builtins.INT8, Number]])

export const configuracion = (destino: Destino): ClientConfig => ({
  ...destino,
  connectionTimeoutMillis: 10_000,
  keepAlive: true,
  // Statements go out at once, without waiting for the answer to the one before.
  pipeline: true,
  types: {
    getTypeParser: (tipo: number, formato?: 'text' | 'binary') =>
      lectores.get(tipo) ?? types.getTypeParser(tipo, formato),
  },
})

/**
 * Sets a new connection up. Without the last setting, a limited read of a large table starts wherever the read before
 * it stopped.
 */
export async function prepararSesion(cliente: ClientBase): Promise<void> {
  // A connection that breaks fails its statements; without a listener it would end the process as well.
  cliente.on('error', () => {})
  await cliente.query(
    `set timezone = 'UTC'; set search_path = public, extensions; set synchronize_seqscans = off`,
  )
}

const planesPorConexion = 300

/** One connection to the database, for as long as a piece of work has it. */
export class Conexion {
  readonly #cliente: ClientBase
  readonly #planes: Set<string>
  #gastada = false

  constructor(cliente: ClientBase, planes: Set<string>) {
    this.#cliente = cliente
    this.#planes = planes
  }

  /** The process at the database that serves this connection. */
  get proceso(): number {
    // The library has this field, though its types do not say so.
    return (this.#cliente as ClientBase & { readonly processID: number }).processID
  }

  async consultar<Fila>(texto: string, valores: readonly unknown[]): Promise<Fila[]> {
    return this.#pedir({ text: texto, values: [...valores] })
  }

  /** As `consultar`, for statements that come again and again: the database reads and analyses them only once. */
  async consultarPreparada<Fila>(texto: string, valores: readonly unknown[]): Promise<Fila[]> {
    const nombre = hash('md5', texto)
    this.#planes.add(nombre)
    // Callers decide which statements there are: a connection that has seen too many makes room for a new one.
    if (this.#planes.size > planesPorConexion) this.#gastada = true
    return this.#pedir({ name: nombre, text: texto, values: [...valores] })
  }

  async ejecutar(guion: string): Promise<void> {
    await this.#pedir({ text: guion })
  }

  /** Whether the next one may have this connection: nothing is open on it, and no plan is stale. */
  get servible(): boolean {
    return !this.#gastada && this.#cliente.getTransactionStatus() === 'I'
  }

  async #pedir<Fila>(pedido: { name?: string; text: string; values?: unknown[] }): Promise<Fila[]> {
    try {
      return (await this.#cliente.query(pedido)).rows
    } catch (causa) {
      const error = traducir(causa)
      // "cached plan must not change result type": a table has changed under a prepared statement.
      if ('code' in error && error.code === '0A000') this.#gastada = true
      throw error
    }
  }
}
