import { Agent, type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { type MessagePort, Worker } from 'node:worker_threads'
import { hacerAparte, type TrabajoAparte } from './aparte.ts'
import { leerFuente } from './proyecto.ts'
import { ahora } from './reloj.ts'

/** This server's own part of a thread, by the addresses of its modules. */
const propios = new Map(
  ['hilo.ts', 'modulos.ts', 'reloj.ts'].map((nombre) => [
    new URL(nombre, import.meta.url).href,
    leerFuente(join(import.meta.dirname, nombre)),
  ]),
)

/** What a thread is told at its start. */
export interface Encargo {
  readonly nombre: string
  readonly archivo: string
  /** What the project's files held when the server read them: the thread runs these, whatever lies there now. */
  readonly fuentes: ReadonlyMap<string, string>
  /** The socket on which the thread listens. */
  readonly zocalo: string
  /**
   * The thread writes the time here again and again; silence means that its code does not let go. Then come the bytes that
   * it holds outside of its heap, which the limit of the heap does not count.
   */
  readonly latido: Float64Array
}

/** Work that the thread hands over; what became of it goes to `vuelta`. */
export interface PedidoAparte {
  readonly trabajo: TrabajoAparte
  readonly vuelta: MessagePort
}

/** A request as the function is to see it. */
export interface Pedido {
  /** Whose share of the threads it takes. */
  readonly quien: string
  readonly metodo: string
  readonly ruta: string
  readonly cabeceras: OutgoingHttpHeaders
  readonly cuerpo: Uint8Array
}

export class ErrorDeArranque extends Error {}
export class TiempoAgotado extends Error {}
export class SinMemoria extends Error {}
/** The thread has ended, and nothing of the request has reached it. */
export class HiloAusente extends Error {}

const esperaDeRespuesta = 150_000
const silencioSospechoso = 300
const memoriaEnMegas = 256
const bytesFuera = 600_000_000
/**
 * The most that a thread may have to read at the same time. JSON may take twenty times its size once it is read, and a
 * thread that finds no room in the middle of that takes the whole process along.
 */
export const bytesPorHilo = 4_000_000
const deCadaTramo = new Set(['connection', 'keep-alive', 'transfer-encoding', 'upgrade', 'expect'])

/** A thread that runs one function. It speaks HTTP over a socket, so that answers flow as they come. */
export class Obrero {
  enCurso = 0
  terminado = false
  readonly #hilo: Worker
  readonly #listo: Promise<unknown>
  readonly #conexiones = new Agent({ keepAlive: true })
  readonly #encargo: Encargo
  #ultimoUso = ahora()
  #bytes = 0

  constructor(encargo: Omit<Encargo, 'latido'>, entorno: NodeJS.ProcessEnv) {
    this.#encargo = { ...encargo, latido: new Float64Array(new SharedArrayBuffer(16)) }
    this.#encargo.latido[0] = ahora()
    this.#hilo = new Worker(join(import.meta.dirname, 'arranque.mjs'), {
      workerData: { ...this.#encargo, propios },
      env: entorno,
      execArgv: [],
      resourceLimits: { maxOldGenerationSizeMb: memoriaEnMegas, maxYoungGenerationSizeMb: 4 },
    })
    this.#hilo.unref()
    this.#hilo.on('error', (causa) => console.error(`Function ${encargo.nombre} ended:`, causa))
    this.#hilo.once('exit', () => {
      this.terminado = true
      this.#conexiones.destroy()
    })
    this.#listo = new Promise((listo, fallo) => {
      this.#hilo.once('message', () => {
        listo(null)
        this.#hilo.on('message', (pedido: PedidoAparte) => this.#hacerAparte(pedido))
      })
      this.#hilo.once('exit', () => fallo(new ErrorDeArranque(encargo.nombre)))
    })
    // Whoever waits for the thread hears of a failed start; without a waiter it is in the log already.
    this.#listo.catch(() => {})
  }

  get silencio(): number {
    return ahora() - (this.#encargo.latido[0] ?? 0)
  }

  /** Whether it holds so much that all others would run out of memory: a small file may unfold to many gigabytes. */
  get acapara(): boolean {
    return (this.#encargo.latido[1] ?? 0) > bytesFuera
  }

  get disponible(): boolean {
    return !this.terminado && this.silencio < silencioSospechoso
  }

  get ocio(): number {
    return ahora() - this.#ultimoUso
  }

  cabe({ cuerpo }: Pedido): boolean {
    return this.#bytes + cuerpo.length <= bytesPorHilo
  }

  async atender(pedido: Pedido): Promise<Response> {
    const { length: bytes } = pedido.cuerpo
    if (!this.cabe(pedido)) throw new SinMemoria()
    this.enCurso++
    this.#bytes += bytes
    const soltar = () => {
      this.enCurso--
      this.#bytes -= bytes
      this.#ultimoUso = ahora()
    }
    try {
      await this.#listo
      const respuesta = await this.#enviar(pedido)
      respuesta.once('close', soltar)
      return comoRespuesta(respuesta)
    } catch (causa) {
      soltar()
      throw causa
    }
  }

  async terminar(): Promise<void> {
    this.terminado = true
    await this.#hilo.terminate()
  }

  async #hacerAparte({ trabajo, vuelta }: PedidoAparte): Promise<void> {
    try {
      vuelta.postMessage({ hecho: await hacerAparte(trabajo, this.#encargo.fuentes) })
    } catch (causa) {
      vuelta.postMessage({ fallo: String(causa) })
    }
    vuelta.close()
  }

  #enviar({ metodo, ruta, cabeceras, cuerpo }: Pedido): Promise<IncomingMessage> {
    return new Promise((listo, fallo) => {
      const propias = Object.entries(cabeceras).filter(([nombre]) => !deCadaTramo.has(nombre))
      const salida = request({
        socketPath: this.#encargo.zocalo,
        agent: this.#conexiones,
        method: metodo,
        path: ruta,
        // The length is that of the body sent here, not the caller's: for a body that never comes, the thread would
        // read the next request.
        headers: { ...Object.fromEntries(propias), 'content-length': cuerpo.length },
      })
      const plazo = setTimeout(() => salida.destroy(new TiempoAgotado()), esperaDeRespuesta)
      salida.once('response', listo)
      salida.on('error', (causa: NodeJS.ErrnoException) => {
        if (causa.syscall !== 'connect') return fallo(causa)
        this.terminado = true
        fallo(new HiloAusente())
      })
      salida.once('response', () => clearTimeout(plazo))
      salida.once('close', () => clearTimeout(plazo))
      salida.end(cuerpo)
    })
  }
}

function comoRespuesta(recibida: IncomingMessage): Response {
  const cabeceras = new Headers()
  for (const [nombre, valores] of Object.entries(recibida.headersDistinct)) {
    if (!deCadaTramo.has(nombre)) for (const valor of valores ?? []) cabeceras.append(nombre, valor)
  }
  const estado = recibida.statusCode ?? 500
  const vacia = estado === 204 || estado === 205 || estado === 304
  if (vacia) recibida.resume()
  const cuerpo = vacia ? null : (Readable.toWeb(recibida) as ReadableStream<Uint8Array>)
  return new Response(cuerpo, { status: estado, headers: cabeceras })
}
