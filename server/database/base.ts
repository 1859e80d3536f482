import { setTimeout as pausa } from 'node:timers/promises'
import type { Identidad } from '../identidad.ts'
import { Conexion, type Orden } from './conexion.ts'
import { BaseAusente } from './errores.ts'

const entreResguardosMs = 5 * 60_000
const entreIntentosMs = 5_000

/** Runs statements, either each on its own or inside one transaction. */
export interface Ejecutor {
  /** One statement; values are always bound. */
  consultar<Fila>(texto: string, valores?: readonly unknown[]): Promise<Fila[]>
  /** Several statements without values: scripts of our own, never outside input. */
  ejecutar(guion: string): Promise<void>
}

interface Escucha {
  alAvisar(contenido: string): void
  alVolver(): void
}

const guion = (texto: string): Orden => ({ texto, valores: null })

// Without the last one, a limited read of a large table starts wherever the read before it stopped.
const ajustesDeSesion = guion(
  `set timezone = 'UTC'; set search_path = public, extensions; set synchronize_seqscans = off`,
)

/**
 * The embedded PostgreSQL. It has one connection: transactions run one after the other, so a transaction
 * never waits for anything but the database. When the engine breaks it is opened again, and what was asked of it
 * meanwhile fails as `BaseAusente`.
 */
export class BaseDatos implements Ejecutor {
  readonly #carpeta: string
  readonly #escuchas = new Map<string, Escucha>()
  readonly #relojDeResguardo: NodeJS.Timeout
  #conexion: Conexion | null = null
  #reapertura: Promise<void> | null = null
  #anterior: Promise<unknown> = Promise.resolve()
  #cerrada = false

  private constructor(carpeta: string) {
    this.#carpeta = carpeta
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
    const base = new BaseDatos(carpeta)
    await base.#conectar()
    return base
  }

  consultar<Fila>(texto: string, valores: readonly unknown[] = []): Promise<Fila[]> {
    return this.#enTurno((conexion) => conexion.pedir<Fila>({ texto, valores }))
  }

  async ejecutar(texto: string): Promise<void> {
    await this.#enTurno((conexion) => conexion.pedir(guion(texto)))
  }

  /** All or nothing, with the rights of the server itself. */
  transaccion<T>(trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    return this.#enTransaccion([guion('begin')], trabajo)
  }

  /** All or nothing, with the rights of the caller: the row policies see the caller's role, claims and headers. */
  comoPersona<T>(identidad: Identidad, trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    const ponerse: Orden = {
      texto: `select set_config('request.jwt.claims', $1, true), set_config('request.headers', $2, true),
                set_config('request.method', $3, true), set_config('request.path', $4, true),
                set_config('role', $5, true)`,
      valores: [
        JSON.stringify(identidad.reclamos),
        JSON.stringify(identidad.cabeceras),
        identidad.metodo,
        identidad.ruta,
        identidad.rol,
      ],
    }
    return this.#enTransaccion([guion('begin'), ponerse], trabajo)
  }

  /**
   * Calls back for every notification on the channel, after the transaction that sent it has committed. While the
   * database was away some may have been missed: `alVolver` is called then.
   */
  async escuchar(
    canal: string,
    alAvisar: (contenido: string) => void,
    alVolver = () => alAvisar(''),
  ): Promise<() => void> {
    this.#escuchas.set(canal, { alAvisar, alVolver })
    await this.ejecutar(`listen ${canal}`)
    return () => this.#escuchas.delete(canal)
  }

  get disponible(): boolean {
    return this.#conexion?.abierta ?? false
  }

  async cerrar(): Promise<void> {
    clearInterval(this.#relojDeResguardo)
    this.#cerrada = true
    await this.#reapertura
    if (this.disponible) await this.#enTurno((conexion) => conexion.cerrar())
  }

  async #conectar(): Promise<void> {
    const conexion = await Conexion.abrir(this.#carpeta, {
      alAvisar: (canal, contenido) => this.#escuchas.get(canal)?.alAvisar(contenido),
      alCaer: () => {
        if (conexion === this.#conexion) this.#reapertura = this.#reabrir()
      },
    })
    const canales = [...this.#escuchas.keys()].map((canal) => guion(`listen ${canal}`))
    await conexion.pedir(ajustesDeSesion, ...canales)
    this.#conexion = conexion
  }

  async #reabrir(): Promise<void> {
    console.error('The database engine has ended and is opened again.')
    this.#conexion = null
    while (!this.#cerrada && !this.disponible) {
      await this.#conectar().catch(async (causa) => {
        console.error('The database does not open:', causa)
        await pausa(entreIntentosMs)
      })
    }
    for (const { alVolver } of this.#escuchas.values()) alVolver()
  }

  #enTurno<T>(trabajo: (conexion: Conexion) => Promise<T>): Promise<T> {
    const turno = this.#anterior.then(() => {
      if (!this.#conexion) throw new BaseAusente()
      return trabajo(this.#conexion)
    })
    this.#anterior = turno.catch(() => {})
    return turno
  }

  #enTransaccion<T>(inicio: readonly Orden[], trabajo: (tx: Ejecutor) => Promise<T>): Promise<T> {
    return this.#enTurno(async (conexion) => {
      let terminada = false
      let fallo: unknown
      // The beginning travels with the first statement: every way to the engine and back costs the caller time.
      let porEmpezar = inicio
      const pedir = async <Fila>(orden: Orden): Promise<Fila[]> => {
        // Outside the transaction it would run with the rights of the server itself.
        if (terminada) throw new Error('The transaction has ended')
        const ordenes = [...porEmpezar, orden]
        porEmpezar = []
        return conexion.pedir<Fila>(...ordenes).catch((causa) => {
          fallo ??= causa
          throw causa
        })
      }
      try {
        const resultado = await trabajo({
          consultar: (texto, valores = []) => pedir({ texto, valores }),
          ejecutar: async (texto) => void (await pedir(guion(texto))),
        })
        terminada = true
        // After a failure PostgreSQL takes a commit for a rollback, and does not call that an error.
        if (fallo) throw fallo
        await conexion.pedir(guion('commit'))
        return resultado
      } catch (causa) {
        terminada = true
        // An engine that has ended has kept nothing either.
        await conexion.pedir(guion('rollback')).catch(() => {})
        throw causa
      }
    })
  }
}
