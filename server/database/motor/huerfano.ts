import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { ErrorDeCarpetaEnUso } from '../cerradura.ts'
import { estaVivo, leerCerrojo, puertoDeZocalo } from './zocalo.ts'

/**
 * Signals and how long to wait after each, from a request to finish to an order that cannot be refused. The log brings
 * back whatever was answered.
 */
const intentos: readonly (readonly [NodeJS.Signals, number])[] = [
  ['SIGINT', 15_000],
  ['SIGQUIT', 5_000],
  ['SIGKILL', 5_000],
]

/** A server that was killed leaves its PostgreSQL running: it is ended here, so that never two work on one folder. */
export async function terminarHuerfano(carpeta: string): Promise<void> {
  for (const [senal, plazoMs] of intentos) {
    const [proceso] = (await leerCerrojo(carpeta)) ?? []
    if (!(await estaVivo(carpeta))) break
    if (proceso) senalar(Number(proceso), senal)
    for (const fin = Date.now() + plazoMs; Date.now() < fin && (await estaVivo(carpeta)); ) await pausa(20)
  }
  // The process is out of reach, as in another container. Without its files a second one would start beside it.
  if (await estaVivo(carpeta)) throw new ErrorDeCarpetaEnUso(carpeta)
  // Nobody answers, so the lock files go. Left behind, they would stop the next start wherever another process has got
  // the same number since.
  for (const cerrojo of ['postmaster.pid', `.s.PGSQL.${puertoDeZocalo}.lock`]) {
    await rm(join(carpeta, cerrojo), { force: true })
  }
}

function senalar(proceso: number, senal: NodeJS.Signals): void {
  try {
    process.kill(proceso, senal)
  } catch (causa) {
    // `ESRCH`: the process has ended by itself meanwhile.
    if ((causa as NodeJS.ErrnoException).code !== 'ESRCH') throw causa
  }
}
