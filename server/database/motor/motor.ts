import { type ChildProcess, spawn } from 'node:child_process'
import { access, chmod } from 'node:fs/promises'
import { createInterface } from 'node:readline'
import { setTimeout as pausa } from 'node:timers/promises'
import { Client } from 'pg'
import type { Destino } from '../conexion.ts'
import { BaseAusente, traducir } from '../errores.ts'
import { type Binarios, encontrarBinarios } from './binarios.ts'
import { aqui, crearCluster, leerClave, usuario } from './crear.ts'
import { cuentaPara } from './cuenta.ts'
import { leerFallo } from './fallos.ts'
import { terminarHuerfano } from './huerfano.ts'
import { abrirZocalo, ajustesDe, estaVivo, leerCerrojo, type Zocalo } from './zocalo.ts'

type Ajustes = Readonly<Record<string, string | number>>

const ajustesPropios: Ajustes = {
  max_connections: 60,
  // One report must not take every core from those who sell. Helpers would also need more shared memory than a
  // container has.
  max_parallel_workers_per_gather: 0,
  max_parallel_maintenance_workers: 0,
  max_logical_replication_workers: 0,
  // Starts, ends and what went wrong with the engine itself. Refused statements hold people's data.
  log_min_messages: 'log',
  log_checkpoints: 'off',
  log_min_error_statement: 'panic',
  lc_messages: 'C',
  // Containers give little of the shared memory that is usual on Linux.
  ...(process.platform === 'linux' ? { dynamic_shared_memory_type: 'sysv' } : {}),
}

/** What PostgreSQL says while it runs and whoever keeps the server should hear of. */
const grave = /PANIC|terminated by|exit code|[Oo]ut of memory|No space left|corrupt|invalid page|checksum/
/** Answers to those who ask whether it has started; and a hint that advises to give up good data. */
const trivial = /the database system is (starting up|not yet accepting connections)|HINT:/
const lineasRecordadas = 30

interface Proceso {
  readonly hijo: ChildProcess
  /** Resolves when PostgreSQL has ended, for whatever reason. */
  readonly terminado: Promise<void>
  /** What PostgreSQL said last. */
  readonly dicho: readonly string[]
}

const entreIntentosMs = 5_000
const plazoDeSalidaMs = 60_000

/** A PostgreSQL of the server's own, on a folder that nobody else works with. */
export class Motor {
  readonly destino: Destino
  readonly #carpeta: string
  readonly #binarios: Binarios
  readonly #zocalo: Zocalo
  readonly #ajustes: Ajustes
  readonly #cierre = new AbortController()
  #proceso: Proceso | null = null
  #guardia: Promise<void> | null = null

  private constructor(carpeta: string, binarios: Binarios, zocalo: Zocalo, clave: string, ajustes: Ajustes) {
    this.#carpeta = carpeta
    this.#binarios = binarios
    this.#zocalo = zocalo
    this.#ajustes = { ...ajustesPropios, ...ajustesDe(zocalo), ...ajustes }
    this.destino = destinoDe(zocalo, clave)
  }

  /** Starts PostgreSQL, making the cluster the first time. */
  static async abrir(carpeta: string, ajustes: Ajustes = {}): Promise<Motor> {
    const binarios = await encontrarBinarios()
    if (!(await existe(carpeta))) await crearCluster(carpeta, binarios)
    const clave = await leerClave(carpeta)
    // A copy that was put back may be open to others, which PostgreSQL does not accept.
    await chmod(carpeta, 0o700)
    await terminarHuerfano(carpeta)
    const motor = new Motor(carpeta, binarios, await abrirZocalo(carpeta), clave, ajustes)
    try {
      await motor.#arrancar()
      motor.#guardia = motor.#guardar()
      return motor
    } catch (causa) {
      await motor.cerrar()
      throw causa
    }
  }

  /** Where the PostgreSQL that already runs on the folder is reached, as by a tool beside the server; null when none does. */
  static async enMarcha(carpeta: string): Promise<{ destino: Destino; cerrar(): Promise<void> } | null> {
    if (!(await estaVivo(carpeta))) return null
    const zocalo = await abrirZocalo(carpeta)
    const puerto = process.platform === 'win32' ? Number((await leerCerrojo(carpeta))?.[3]) : zocalo.port
    const destino = destinoDe({ ...zocalo, port: puerto }, await leerClave(carpeta))
    return { destino, cerrar: () => zocalo.cerrar() }
  }

  async cerrar(): Promise<void> {
    this.#cierre.abort()
    this.#proceso?.hijo.kill('SIGINT')
    await this.#proceso?.terminado
    await this.#guardia
    await this.#zocalo.cerrar()
  }

  /** Starts PostgreSQL again whenever it ends without having been asked to. */
  async #guardar(): Promise<void> {
    for (;;) {
      await this.#proceso?.terminado
      if (this.#cierre.signal.aborted) return
      console.error('PostgreSQL has ended and is started again.')
      try {
        await terminarHuerfano(this.#carpeta)
        await this.#arrancar()
      } catch (causa) {
        if (this.#cierre.signal.aborted) return
        console.error('PostgreSQL does not start:', causa instanceof Error ? causa.message : causa)
        await pausa(entreIntentosMs, null, this.#cierre).catch(() => {})
      }
    }
  }

  /**
   * Starts PostgreSQL and waits until it answers. The remains of a killed one may still be leaving the folder: they are
   * waited for.
   */
  async #arrancar(): Promise<void> {
    for (const fin = Date.now() + plazoDeSalidaMs; ; await pausa(200)) {
      try {
        return await this.#intentar()
      } catch (causa) {
        if (!/still in use/.test(String(causa)) || Date.now() > fin || this.#cierre.signal.aborted)
          throw causa
      }
    }
  }

  async #intentar(): Promise<void> {
    const proceso = await this.#lanzar()
    this.#proceso = proceso
    // If this engine was closed while PostgreSQL was being started again, nobody else would end it.
    if (this.#cierre.signal.aborted) proceso.hijo.kill('SIGINT')
    let terminado = false
    void proceso.terminado.then(() => {
      terminado = true
    })
    while (!(await this.#responde())) {
      if (terminado) throw leerFallo(proceso.dicho.join('\n'))
      await pausa(10)
    }
  }

  async #lanzar(): Promise<Proceso> {
    const cuenta = await cuentaPara(this.#carpeta)
    const ajustes = Object.entries(this.#ajustes).flatMap(([nombre, valor]) => ['-c', `${nombre}=${valor}`])
    const hijo = spawn(this.#binarios.postgres, ['-D', aqui(this.#carpeta, cuenta), ...ajustes], {
      cwd: this.#carpeta,
      ...cuenta,
      stdio: ['ignore', 'ignore', 'pipe'],
      // An interruption at the terminal is for the server, which then ends this in order.
      detached: true,
    })
    const dicho: string[] = []
    createInterface(hijo.stderr).on('line', (linea) => {
      if (trivial.test(linea)) return
      dicho.push(linea)
      if (dicho.length > lineasRecordadas) dicho.shift()
      if (this.#guardia && grave.test(linea)) console.error('PostgreSQL:', linea)
    })
    // A server that ends without closing its engine should not leave PostgreSQL behind.
    const alSalir = () => hijo.kill('SIGINT')
    process.once('exit', alSalir)
    const terminado = new Promise<void>((listo) => {
      hijo.once('close', () => listo())
      hijo.once('error', () => listo())
    }).finally(() => process.off('exit', alSalir))
    return { hijo, terminado, dicho }
  }

  async #responde(): Promise<boolean> {
    const cliente = new Client(this.destino)
    cliente.on('error', () => {})
    try {
      await cliente.connect()
      await cliente.end()
      return true
    } catch (causa) {
      const error = traducir(causa)
      if (error instanceof BaseAusente) return false
      throw leerFallo(error.message)
    }
  }
}

const destinoDe = ({ host, port }: Omit<Zocalo, 'cerrar'>, password: string): Destino => ({
  host,
  port,
  user: usuario,
  password,
  database: 'postgres',
  ssl: false,
})

function existe(ruta: string): Promise<boolean> {
  return access(ruta).then(
    () => true,
    () => false,
  )
}
