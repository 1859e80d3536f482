import { type ChildProcess, fork } from 'node:child_process'
import { join } from 'node:path'
import { Cupos } from '../cupos/cupos.ts'

/** What a function has done with a file from outside, apart from itself and all others. */
export interface TrabajoAparte {
  /** The module's address. Its function has the name of its file, takes the bytes, and gives what can be copied. */
  readonly modulo: string
  readonly datos: Uint8Array
  /** The restaurant for which it is done. */
  readonly casa: string
}

export interface Recado extends Omit<TrabajoAparte, 'casa'> {
  readonly fuentes: ReadonlyMap<string, string>
}

/** Each takes a whole core. */
const cupos = new Cupos(2, { todos: 2 })
/** In kilobytes, of which the runtime sets half aside and never uses. */
const memoria = 1_000_000
const segundosDeCalculo = 20
const pacienciaMs = 60_000

/**
 * Does the work in a process of its own, under limits that the system holds: a file of some kilobytes may unfold to
 * gigabytes in one go, and no code that runs beside it hears of that in time.
 */
export function hacerAparte(
  { casa, ...trabajo }: TrabajoAparte,
  fuentes: ReadonlyMap<string, string>,
): Promise<unknown> {
  return cupos.conLugar({ grupo: 'todos', casa }, () => {
    const { promise, resolve, reject } = Promise.withResolvers<unknown>()
    const proceso = abrir()
    proceso.on('error', reject)
    proceso.on('message', resolve)
    proceso.on('exit', (codigo, muerte) => reject(new Error(`The file was given up (${muerte ?? codigo})`)))
    proceso.send({ ...trabajo, fuentes } satisfies Recado)
    return promise
  })
}

function abrir(): ChildProcess {
  const limites = `ulimit -d ${memoria}; ulimit -t ${segundosDeCalculo}; exec "$0" "$@"`
  return fork(join(import.meta.dirname, 'proceso.ts'), {
    // Whoever takes this process over finds no keys in it.
    env: {},
    // Windows has no such limits to set: there only the time counts.
    ...(process.platform === 'win32'
      ? { execArgv: [] }
      : { execPath: '/bin/sh', execArgv: ['-c', limites, process.execPath] }),
    serialization: 'advanced',
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    timeout: pacienciaMs,
    killSignal: 'SIGKILL',
  })
}
