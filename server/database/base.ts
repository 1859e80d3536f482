import type { Identidad, Reclamos, RolDeBase } from '../identidad.ts'
import type { Conexion, Destino } from './conexion.ts'
import { Equipos } from './equipos.ts'
import { Escucha } from './escucha.ts'
import { Reserva } from './reserva.ts'

/** Runs statements, either each on its own or inside one transaction. */
export interface Ejecutor {
  /** One statement; values are always bound. */
  consultar<Fila>(texto: string, valores?: readonly unknown[]): Promise<Fila[]>
  /** Several statements without values: scripts of our own, never outside input. */
  ejecutar(guion: string): Promise<void>
}

/** How long one statement of a caller may take, as on the hosted service. */
const limitesMs: Readonly<Record<RolDeBase, number>> = {
  anon: 3_000,
  authenticated: 8_000,
  service_role: 8_000,
}

const propio = { grupo: 'servidor' } as const

/** The database, reached over several connections: what runs at the same time is really at the same time. */
export class BaseDatos implements Ejecutor {
  readonly #reserva: Reserva
  readonly #escucha: Escucha
  readonly #equipos = new Equipos(this)

  private constructor(reserva: Reserva, escucha: Escucha) {
    this.#reserva = reserva
    this.#escucha = escucha
  }

  static async abrir(destino: Destino): Promise<BaseDatos> {
    return new BaseDatos(new Reserva(destino), await Escucha.abrir(destino))
  }

  consultar<Fila>(texto: string, valores: readonly unknown[] = []): Promise<Fila[]> {
    return this.#reserva.prestar(propio, (conexion) => conexion.consultar<Fila>(texto, valores))
  }

  ejecutar(guion: string): Promise<void> {
    return this.#reserva.prestar(propio, (conexion) => conexion.ejecutar(guion))
  }

  /** All or nothing, with the rights of the server itself. */
  transaccion<T>(trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    return this.#reserva.prestar(propio, async (conexion) => {
      await conexion.ejecutar('begin')
      return concluir(conexion, trabajo, (texto, valores) => conexion.consultar(texto, valores))
    })
  }

  /**
   * All or nothing, with the rights of the caller: the row policies see the caller's role, claims and headers. When
   * the caller goes away, a transaction that has written nothing yet ends.
   */
  async comoPersona<T>(identidad: Identidad, trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    const { rol, reclamos, cabeceras, metodo, ruta, senal } = identidad
    const trabajar = async (conexion: Conexion): Promise<T> => {
      // Both statements go out at once. Nothing of the caller's may run before it is known that both were done.
      await Promise.all([
        conexion.ejecutar('begin'),
        conexion.consultarPreparada(
          `select set_config('request.jwt.claims', $1, true), set_config('request.headers', $2, true),
             set_config('request.method', $3, true), set_config('request.path', $4, true),
             set_config('statement_timeout', $5, true), set_config('role', $6, true)`,
          [JSON.stringify(reclamos), JSON.stringify(cabeceras), metodo, ruta, limitesMs[rol], rol],
        ),
      ])
      let interrupcion: Promise<void> | undefined
      const alIrse = () => {
        interrupcion = this.#escucha.interrumpir(conexion.proceso)
      }
      senal?.addEventListener('abort', alIrse)
      try {
        return await concluir(conexion, trabajo, (texto, valores) =>
          conexion.consultarPreparada(texto, valores),
        )
      } finally {
        senal?.removeEventListener('abort', alIrse)
        // An interruption that comes late would hit whoever has the connection next.
        await interrupcion
      }
    }
    return this.#reserva.prestar(await this.#equipos.solicitante(identidad), trabajar)
  }

  /** The team that somebody works for, such as a restaurant's staff; nothing when he works for none. */
  async equipoDe(reclamos: Reclamos): Promise<string | null> {
    return (await this.#equipos.de(reclamos)) ?? null
  }

  /**
   * Calls back for every notification on the channel, after the transaction that sent it has committed. While the
   * database was out of reach some may have been missed: `alVolver` is called then.
   */
  escuchar(
    canal: string,
    alAvisar: (contenido: string) => void,
    alVolver = () => alAvisar(''),
  ): Promise<() => void> {
    return this.#escucha.escuchar(canal, { alAvisar, alVolver })
  }

  get disponible(): boolean {
    return this.#escucha.abierta
  }

  async cerrar(): Promise<void> {
    await this.#reserva.cerrar()
    await this.#escucha.cerrar()
  }
}

/** Does the work inside the transaction that has begun, and ends it. */
async function concluir<T>(
  conexion: Conexion,
  trabajo: (tx: Ejecutor) => Promise<T>,
  consultar: Conexion['consultar'],
): Promise<T> {
  let terminada = false
  let fallo: unknown
  const pedir = async <R>(pedido: () => Promise<R>): Promise<R> => {
    // Outside the transaction the statement would run with the rights of the server itself.
    if (terminada) throw new Error('The transaction has ended')
    return pedido().catch((causa) => {
      fallo ??= causa
      throw causa
    })
  }
  try {
    const resultado = await trabajo({
      consultar: (texto, valores = []) => pedir(() => consultar(texto, valores)),
      ejecutar: (guion) => pedir(() => conexion.ejecutar(guion)),
    })
    terminada = true
    // After a failure PostgreSQL takes a commit for a rollback, and does not call that an error.
    if (fallo) throw fallo
    await conexion.ejecutar('commit')
    return resultado
  } catch (causa) {
    terminada = true
    // A connection that is lost has kept nothing either.
    await conexion.ejecutar('rollback').catch(() => {})
    throw causa
  }
}
