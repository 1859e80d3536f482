import { setTimeout as pausa } from 'node:timers/promises'
import { type ClientBase, Pool, type PoolClient } from 'pg'
import { Cupos, SinLugar, type Solicitante } from '../cupos/cupos.ts'
import type { RolDeBase } from '../identidad.ts'
import { Conexion, configuracion, type Destino, prepararSesion } from './conexion.ts'
import { BaseAusente, traducir } from './errores.ts'

/** Who asks for a connection: a caller by his role, or the server itself. */
export type Grupo = RolDeBase | 'servidor'

/**
 * How many connections there are, and how many of them each kind of caller can have at most: visitors leave room
 * for those who sell, and all of them for the server itself. The project's functions ask with the service key, also
 * for whoever walks in from the street.
 */
const conexiones = 36
const lugares: Readonly<Record<Grupo, number>> = {
  anon: 8,
  authenticated: 16,
  service_role: 8,
  servidor: conexiones,
}

/** How PostgreSQL says that it takes no more connections. */
const sinLugar = '53300'
const pacienciaMs = 10_000

/** The connections to the database, lent out one piece of work at a time. */
export class Reserva {
  readonly #cupos = new Cupos(conexiones, lugares)
  readonly #planes = new WeakMap<ClientBase, Set<string>>()
  readonly #clientes: Pool

  constructor(destino: Destino) {
    this.#clientes = new Pool({
      ...configuracion(destino),
      max: conexiones,
      // A new connection has to learn every table again: the first question takes ten times as long.
      min: 4,
      idleTimeoutMillis: 600_000,
      onConnect: prepararSesion,
    })
    this.#clientes.on('error', () => {})
  }

  async prestar<T>(de: Solicitante<Grupo>, trabajo: (conexion: Conexion) => Promise<T>): Promise<T> {
    try {
      return await this.#cupos.conLugar(de, () => this.#conConexion(trabajo))
    } catch (causa) {
      throw causa instanceof SinLugar ? new BaseAusente(causa) : causa
    }
  }

  async #conConexion<T>(trabajo: (conexion: Conexion) => Promise<T>): Promise<T> {
    const cliente = await this.#entrar()
    const planes = this.#planes.get(cliente) ?? new Set()
    this.#planes.set(cliente, planes)
    const conexion = new Conexion(cliente, planes)
    try {
      return await trabajo(conexion)
    } finally {
      cliente.release(!conexion.servible)
    }
  }

  /**
   * Gets a connection. Where other programs have taken all that the database has, the next one of ours to come back
   * will do.
   */
  async #entrar(): Promise<PoolClient> {
    for (const fin = Date.now() + pacienciaMs; ; await pausa(50)) {
      try {
        return await this.#clientes.connect()
      } catch (causa) {
        if (Object(causa).code !== sinLugar || Date.now() > fin) throw traducir(causa)
      }
    }
  }

  async cerrar(): Promise<void> {
    if (!this.#clientes.ending) await this.#clientes.end()
  }
}
