import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { type AddressInfo, connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { BaseDatos } from '../server/database/base.ts'
import type { Destino } from '../server/database/conexion.ts'
import { migrar } from '../server/database/migraciones.ts'
import { entrarAlCluster } from '../server/pruebas/bases/cluster.ts'
import { diferenciasEnBase } from './migracion/comprobar.ts'
import { exigirMigracion } from './migracion/renovar.ts'

// Pushes the migrations with the hosted service's own tool, to a new database that has what the service gives every
// project, as its owner there: somebody without special rights. Npm fetches the tool the first time, 140 MB that nobody
// needs who runs restaurants.

const herramienta = 'supabase@3.5'
const clave = randomBytes(16).toString('hex')
const nombre = `prueba_empuje_${clave.slice(0, 8)}`

// Always with the PostgreSQL that the project brings along.
delete process.env.BASE_DE_DATOS
await using abiertos = new AsyncDisposableStack()
const { cliente, destinoDe } = await entrarAlCluster()
abiertos.defer(() => cliente.end())
await cliente.query(`create role ${nombre} superuser login password '${clave}'`)
abiertos.defer(async () => void (await cliente.query(`drop role ${nombre}`)))
await cliente.query(`create database ${nombre} owner ${nombre}`)
abiertos.defer(async () => void (await cliente.query(`drop database ${nombre} with (force)`)))

const base = await BaseDatos.abrir({ ...destinoDe(nombre), user: nombre, password: clave })
abiertos.defer(() => base.cerrar())
const vacio = await mkdtemp(join(tmpdir(), 'tavrix-'))
abiertos.defer(() => rm(vacio, { recursive: true }))
await mkdir(join(vacio, 'migrations'))
await migrar(base, vacio)
await base.ejecutar(`drop schema supabase_migrations cascade; alter role ${nombre} nosuperuser`)

const puerto = await abrirPuerto(destinoDe(nombre))
const direccion = `postgresql://${nombre}:${clave}@127.0.0.1:${puerto}/${nombre}?sslmode=disable`
const orden = [
  'exec',
  '--yes',
  `--package=${herramienta}`,
  '--',
  'supabase',
  'db',
  'push',
  '--yes',
  `--remote=${direccion}`,
]
const empuje = spawn('npm', orden, {
  stdio: ['ignore', 'inherit', 'inherit'],
  shell: process.platform === 'win32',
  env: { ...process.env, DO_NOT_TRACK: '1', SUPABASE_TELEMETRY_DISABLED: '1' },
})
const [codigo] = await once(empuje, 'close')
const faltas = codigo === 0 ? await diferenciasEnBase(base, exigirMigracion()) : ['The push failed.']
for (const falta of faltas) console.error(falta)
process.exitCode = faltas.length === 0 ? 0 : 1

/** The tests' PostgreSQL listens in a folder, which that tool does not know. */
async function abrirPuerto({ host = '', port = 5432 }: Destino): Promise<number> {
  const puerta = createServer((entrada) => {
    const salida = connect({ path: join(host, `.s.PGSQL.${port}`) })
    entrada.pipe(salida).pipe(entrada)
    for (const lado of [entrada, salida]) lado.on('error', () => lado.destroy())
  }).listen(0, '127.0.0.1')
  await once(puerta, 'listening')
  abiertos.defer(() => void puerta.close())
  return (puerta.address() as AddressInfo).port
}
