import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { CDPSession } from '@playwright/test'

/** One page, worker or frame of the browser, or the browser itself, with the names and types of its protocol. */
export type Sesion = Pick<CDPSession, 'on' | 'send'>

export interface Evento {
  readonly method: string
  readonly params: unknown
  readonly sessionId?: string
}

interface Respuesta {
  readonly id: number
  readonly result?: unknown
  readonly error?: { readonly message: string }
}

/** The line to the browser. It is a pipe: a port could be opened by any program of this computer, and by any page. */
export class Conexion {
  readonly #ida: Writable
  readonly #eventos = new EventEmitter().setMaxListeners(0)
  readonly #esperan = new Map<number, (respuesta: Respuesta) => void>()
  #ultima = 0
  /** The pieces of a message that has not come to its end. */
  #resto: string[] = []

  constructor(ida: Writable, vuelta: Readable) {
    this.#ida = ida.on('error', () => {})
    vuelta.setEncoding('utf8').on('data', (trozo: string) => this.#leer(trozo))
    vuelta.on('close', () => {
      for (const [id, responder] of this.#esperan)
        responder({ id, error: { message: 'The browser has ended' } })
    })
  }

  enviar(method: string, params: unknown = {}, sessionId?: string): Promise<unknown> {
    this.#ultima += 1
    const id = this.#ultima
    this.#ida.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    const respuesta = new Promise((resolver, rechazar) => {
      this.#esperan.set(id, ({ result, error }) =>
        error ? rechazar(new Error(`${method}: ${error.message}`)) : resolver(result),
      )
    })
    // Pages close at any moment. A failure concerns those who wait for the answer, and nobody else.
    respuesta.catch(() => {})
    return respuesta
  }

  alOcurrir(oyente: (evento: Evento) => void): void {
    this.#eventos.on('evento', oyente)
  }

  sesion(id?: string): Sesion {
    const eventos = new EventEmitter()
    this.alOcurrir(({ method, params, sessionId }) => {
      if (sessionId === id) eventos.emit(method, params)
    })
    return {
      on: eventos.on.bind(eventos),
      send: (metodo: string, parametros?: unknown) => this.enviar(metodo, parametros, id),
    } as unknown as Sesion
  }

  #leer(trozo: string): void {
    const [final = '', ...siguientes] = trozo.split('\0')
    this.#resto.push(final)
    for (const siguiente of siguientes) {
      // The pieces are joined only here: a page may log a text of many megabytes, which comes in thousands of them.
      const texto = this.#resto.join('')
      this.#resto = [siguiente]
      // Delivered one at a time: whoever waited for an answer goes on before the next event is heard.
      setImmediate(() => this.#entregar(JSON.parse(texto)))
    }
  }

  #entregar(mensaje: Respuesta | Evento): void {
    if ('id' in mensaje) {
      this.#esperan.get(mensaje.id)?.(mensaje)
      this.#esperan.delete(mensaje.id)
    } else this.#eventos.emit('evento', mensaje)
  }
}
