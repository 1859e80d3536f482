/*
 * Runs the database engine in a worker thread and serves it through the message port. The folder
 * comes in as `workerData`; then each message is a batch of orders, answered with one notice,
 * either rows or a rejection. Batches run strictly one after another, and what the database
 * announces goes out between them as `aviso`.
 */
import { type MessagePort, parentPort, workerData } from 'node:worker_threads'
import type { PGlite } from '@electric-sql/pglite'
import type { Noticia, Orden } from './conexion.ts'
import { ErrorDeBaseDanada, type Rechazo } from './errores.ts'
import { abrirMotor } from './motor.ts'
import { Preparadas } from './preparadas.ts'

// Runs in the thread that `conexion.ts` starts.
const puerto = parentPort as MessagePort
const decir = (noticia: Noticia): void => puerto.postMessage(noticia)

const motor = await abrir(workerData as string)
const preparadas = new Preparadas(motor)
motor.onNotification((canal, contenido) => decir({ tipo: 'aviso', canal, contenido }))
/**
 * Each message is chained to the one before, so `cerrar` waits for the batches ahead of it.
 * `cumplir` catches its own failures, which keeps the chain going after a refused statement.
 */
let anterior: Promise<void> = Promise.resolve()
puerto.on('message', (ordenes: readonly Orden[] | 'cerrar') => {
  anterior = anterior.then(() => (ordenes === 'cerrar' ? cerrar() : cumplir(ordenes)))
})
decir({ tipo: 'abierta' })

async function abrir(carpeta: string): Promise<PGlite> {
  try {
    return await abrirMotor(carpeta, (causa) => {
      // Its memory is in disorder: not one more byte may reach the disk.
      const message = `The statement broke the database engine: ${causa}`
      decir({ tipo: 'rechazo', rechazo: { message, severity: 'FATAL', code: 'XX000' } })
      // In a worker this ends the thread alone, not the whole process.
      process.exit()
    })
  } catch (causa) {
    const { code, message } = causa as NodeJS.ErrnoException
    decir({ tipo: 'noAbre', danada: causa instanceof ErrorDeBaseDanada, codigo: code, motivo: message })
    process.exit()
  }
}

async function cumplir(ordenes: readonly Orden[]): Promise<void> {
  try {
    let filas: unknown[] = []
    // An empty list of values still makes a query; only an order without `valores` runs as a
    // script, and its rows are dropped. So a begin, a select with `[]` and a commit answer with
    // the rows of the select. The first failure skips the remaining orders.
    for (const { texto, valores } of ordenes) {
      if (valores) filas = await preparadas.consultar(texto, valores)
      else await motor.exec(texto)
    }
    decir({ tipo: 'filas', filas })
  } catch (causa) {
    // An error that crosses threads keeps its message only. What the library itself refuses has no more.
    const { message, severity = 'ERROR', code = 'XX000', detail, hint, position } = causa as Rechazo
    decir({ tipo: 'rechazo', rechazo: { message, severity, code, detail, hint, position } })
  }
}

async function cerrar(): Promise<void> {
  await motor.close()
  puerto.close()
}
