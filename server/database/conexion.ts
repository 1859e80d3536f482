import { once } from 'node:events'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { BaseAusente, ErrorDeBase, ErrorDeBaseDanada, type Rechazo } from './errores.ts'

export interface Orden {
  readonly texto: string
  /** Null for a script, which may hold several statements. */
  readonly valores: readonly unknown[] | null
}

/** What the thread tells: first whether the database opened, then one answer to each request. */
export type Noticia =
  | { readonly tipo: 'abierta' }
  | { readonly tipo: 'noAbre'; readonly danada: boolean; readonly codigo?: string; readonly motivo: string }
  | { readonly tipo: 'filas'; readonly filas: unknown[] }
  | { readonly tipo: 'rechazo'; readonly rechazo: Rechazo }
  | { readonly tipo: 'aviso'; readonly canal: string; readonly contenido: string }

interface Oyente {
  alAvisar(canal: string, contenido: string): void
  /** The thread has ended without having been asked to. */
  alCaer(): void
}

/** Null when the thread ended before it answered. */
type Respuesta = Extract<Noticia, { tipo: 'filas' | 'rechazo' }> | null

// PostgreSQL watches only its own stack; the thread's must not run out before it.
const pilaEnMegas = 64
// The embedded engine cannot interrupt itself, and everybody waits for the statement that it works on.
const paciencia = 15_000

/**
 * The embedded PostgreSQL in a thread of its own: the server goes on while it works, and outlives a statement that
 * breaks it or never ends.
 */
export class Conexion {
  readonly #hilo: Worker
  readonly #pendientes: ((respuesta: Respuesta) => void)[] = []
  #abierta = true

  private constructor(hilo: Worker) {
    this.#hilo = hilo
  }

  static async abrir(carpeta: string, oyente: Oyente): Promise<Conexion> {
    const hilo = new Worker(join(import.meta.dirname, 'hilo.ts'), {
      workerData: carpeta,
      resourceLimits: { stackSizeMb: pilaEnMegas },
    })
    const conexion = new Conexion(hilo)
    await new Promise<void>((listo, fallo) => {
      hilo.on('error', fallo)
      hilo.once('exit', () => fallo(new BaseAusente()))
      hilo.on('message', (noticia: Noticia) => {
        switch (noticia.tipo) {
          case 'abierta':
            return listo()
          case 'noAbre':
            return fallo(falloAlAbrir(noticia))
          case 'aviso':
            return oyente.alAvisar(noticia.canal, noticia.contenido)
          default:
            return conexion.#pendientes.shift()?.(noticia)
        }
      })
    })
    hilo.once('exit', () => {
      if (conexion.#abierta) oyente.alCaer()
      conexion.#soltar()
    })
    return conexion
  }

  get abierta(): boolean {
    return this.#abierta
  }

  /** Carries the orders out one after the other and gives the rows of the last; the first that fails ends them. */
  async pedir<Fila>(...ordenes: readonly Orden[]): Promise<Fila[]> {
    if (!this.#abierta) throw new BaseAusente()
    this.#hilo.postMessage(ordenes)
    // Scripts are the server's own and may take their time.
    const traeValores = ordenes.some(({ valores }) => valores !== null)
    const reloj = traeValores ? setTimeout(() => this.#interrumpir(ordenes), paciencia) : undefined
    const respuesta = await new Promise<Respuesta>((llega) => this.#pendientes.push(llega))
    clearTimeout(reloj)
    if (!respuesta) throw new BaseAusente()
    if (respuesta.tipo === 'rechazo') throw new ErrorDeBase(respuesta.rechazo)
    return respuesta.filas as Fila[]
  }

  async cerrar(): Promise<void> {
    if (!this.#abierta) return
    this.#abierta = false
    this.#hilo.postMessage('cerrar')
    await once(this.#hilo, 'exit')
  }

  #interrumpir(ordenes: readonly Orden[]): void {
    console.error('A statement took too long and was ended:', ordenes.at(-1)?.texto)
    const message = 'canceling statement due to statement timeout'
    this.#pendientes.shift()?.({ tipo: 'rechazo', rechazo: { message, severity: 'ERROR', code: '57014' } })
    void this.#hilo.terminate()
  }

  #soltar(): void {
    this.#abierta = false
    for (const llega of this.#pendientes.splice(0)) llega(null)
  }
}

function falloAlAbrir({ danada, codigo, motivo }: Extract<Noticia, { tipo: 'noAbre' }>): Error {
  return danada ? new ErrorDeBaseDanada(motivo) : Object.assign(new Error(motivo), { code: codigo })
}
