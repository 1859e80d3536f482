import { access, rename, rm, writeFile } from 'node:fs/promises'
import { setTimeout as pausa } from 'node:timers/promises'
import { Client } from 'pg'
import { cerrarCarpeta, ErrorDeCarpetaEnUso } from '../../database/cerradura.ts'
import { terminarHuerfano } from '../../database/motor/huerfano.ts'
import { Motor } from '../../database/motor/motor.ts'
import { estaVivo } from '../../database/motor/zocalo.ts'
import {
  archivoDeDestino,
  carpetaDeBases,
  carpetaDeDatos,
  enUso,
  leerDestino,
  nombreDeVigilante,
} from './cluster.ts'

// A process of its own that runs the tests' PostgreSQL for as long as any test process on this machine needs it.

const entreMiradasMs = 20_000
const plantillasGuardadas = 12
const carpeta = `${carpetaDeBases}/base`
const ajustes = {
  fsync: 'off',
  synchronous_commit: 'off',
  full_page_writes: 'off',
  autovacuum: 'off',
  max_connections: 400,
}

const soltar = await cerrarCarpeta(carpetaDeBases).catch((causa) => {
  // Another such process has just started, or is about to end: whoever waits for the cluster will see.
  if (causa instanceof ErrorDeCarpetaEnUso) process.exit(0)
  throw causa
})
const motor = (await estaVivo(carpeta)) ? null : await arrancar()
const cliente = new Client({ ...(await leerDestino()), application_name: nombreDeVigilante })
cliente.on('error', () => process.exit(1))
await cliente.connect()
process.send?.('listo')
process.disconnect?.()

do await pausa(entreMiradasMs)
while (!(await nadieLoUsa()))
await limpiar()
// Who waits for the lock gets it now, and for a moment would still find this connection among the open ones.
await cliente.query(`set application_name = 'se va'`)
await cliente.end()
await (motor ? motor.cerrar() : terminarHuerfano(carpeta))
await soltar()

async function arrancar(): Promise<Motor> {
  // This PostgreSQL does not wait for the disk: after anything but an orderly end nobody knows what is left.
  if (await existe(`${carpeta}/postmaster.pid`)) await rm(carpeta, { recursive: true })
  const motor = await Motor.abrir(carpeta, ajustes).catch(async () => {
    // The cluster is of another version or half deleted: nothing in it is worth keeping.
    await rm(carpeta, { recursive: true, force: true })
    return Motor.abrir(carpeta, ajustes)
  })
  await writeFile(`${archivoDeDestino}.nuevo`, JSON.stringify(motor.destino), { mode: 0o600 })
  await rename(`${archivoDeDestino}.nuevo`, archivoDeDestino)
  return motor
}

/** Whether no test uses the cluster. The lock is then kept, so that none can begin to use what is about to end. */
async function nadieLoUsa(): Promise<boolean> {
  const { rows } = await cliente.query<{ libre: boolean }>('select pg_try_advisory_lock($1) as libre', [
    enUso,
  ])
  return rows[0]?.libre ?? false
}

/** Deletes the databases that killed tests left behind, and the templates of migrations that have long been edited. */
async function limpiar(): Promise<void> {
  const { rows } = await cliente.query<{ datname: string }>(`
    (select datname from pg_database where datname like 'prueba\\_%')
    union all
    (select datname from pg_database where datname like 'plantilla\\_%' order by oid desc offset ${plantillasGuardadas})`)
  for (const { datname } of rows) {
    await cliente.query(`drop database ${cliente.escapeIdentifier(datname)} with (force)`)
    await rm(carpetaDeDatos(datname), { recursive: true, force: true })
  }
}

function existe(ruta: string): Promise<boolean> {
  return access(ruta).then(
    () => true,
    () => false,
  )
}
