import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, open, readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { Client } from 'pg'
import type { Destino } from '../../database/conexion.ts'

/** One PostgreSQL serves all tests that run from this project, whoever started them. */
export const carpetaDeBases = resolve(import.meta.dirname, '../../../node_modules/.cache/tavrix-pruebas')
export const archivoDeDestino = join(carpetaDeBases, 'destino.json')
const registro = join(carpetaDeBases, 'vigilante.log')
/** What a template's server keeps beside the database. */
export const carpetaDeDatos = (plantilla: string): string => join(carpetaDeBases, 'datos', plantilla)
export const nombreDeVigilante = 'vigilante'

/** The number of the lock that all who need the server share. It ends with its holder, however that ends. */
export const enUso = 4_100

export async function leerDestino(): Promise<Destino> {
  return JSON.parse(await readFile(archivoDeDestino, 'utf8')) as Destino
}

export interface Cluster {
  /** As long as this connection is open, the cluster goes on. */
  readonly cliente: Client
  destinoDe(base: string): Destino
}

const plazoMs = 60_000

/** The tests' PostgreSQL, started if it does not run: a server that one has already, or one of our own. */
export async function entrarAlCluster(): Promise<Cluster> {
  const { BASE_DE_DATOS } = process.env
  if (BASE_DE_DATOS) {
    const destinoDe = (base: string): Destino => ({
      connectionString: Object.assign(new URL(BASE_DE_DATOS), { pathname: base }).href,
    })
    return { cliente: await entrar({ connectionString: BASE_DE_DATOS }), destinoDe }
  }
  await mkdir(carpetaDeBases, { recursive: true })
  for (const fin = Date.now() + plazoMs; Date.now() < fin; await pausa(50)) {
    const destino = await leerDestino().catch(() => null)
    const cliente = destino && (await entrar(destino).catch(() => null))
    // A server that is about to end may still let one in, and answer no more.
    if (cliente && (await estaVigilado(cliente).catch(() => false))) {
      return { cliente, destinoDe: (database) => ({ ...destino, database }) }
    }
    await cliente?.end()
    await despertarVigilante()
  }
  throw new Error(`The tests' PostgreSQL does not start: see ${registro}`)
}

async function entrar(destino: Destino): Promise<Client> {
  const cliente = new Client(destino)
  cliente.on('error', () => {})
  await cliente.connect()
  await cliente.query('select pg_advisory_lock_shared($1)', [enUso])
  return cliente
}

async function estaVigilado(cliente: Client): Promise<boolean> {
  const { rowCount } = await cliente.query('select from pg_stat_activity where application_name = $1', [
    nombreDeVigilante,
  ])
  return rowCount !== 0
}

/** Starts the process that keeps the cluster. Resolves when it answers, or has ended because there is one already. */
async function despertarVigilante(): Promise<void> {
  const salida = await open(registro, 'a')
  const vigilante = spawn(process.execPath, [join(import.meta.dirname, 'vigilante.ts')], {
    detached: true,
    stdio: ['ignore', salida.fd, salida.fd, 'ipc'],
  })
  await salida.close()
  const [codigo] = await Promise.race([once(vigilante, 'message'), once(vigilante, 'exit')])
  if (vigilante.connected) vigilante.disconnect()
  vigilante.unref()
  if (codigo === 1) throw new Error(`The tests' PostgreSQL does not start: see ${registro}`)
}
