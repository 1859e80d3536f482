import type { IncomingMessage } from 'node:http'
import type { Socket } from 'node:net'
import type { WebSocket } from 'ws'
import type { BaseDatos } from '../database/base.ts'
import { ErrorDeIdentidad, type Verificador } from '../identidad.ts'
import type { SinLeer } from '../sinLeer.ts'
import { Canal, type Salida } from './canal.ts'
import { ErrorDeSuscripcion } from './filtro.ts'
import type { Oyentes } from './oyentes.ts'
import { type Persona, personaDe } from './persona.ts'
import type { Sesiones } from './sesiones.ts'
import { crearSuscripciones, leerPedidos } from './suscripcion.ts'
import { escribirTrama, leerTrama, type Trama, type Version } from './trama.ts'

/** A client that reads too slowly is cut off: it joins again and loads afresh, and the memory stays bounded. */
const bytesSinLeer = 16_000_000
/** So is one that has not taken all of what waits for it within this time. */
const LIMITE_SIN_LEER_MS = 60_000
const canalesPorConexion = 100
/**
 * The most subscriptions of a connection: each is looked at with every change of its table. The busiest screens need
 * some thirty.
 */
const suscripcionesPorConexion = 200
/**
 * The most text in the join messages of a connection, which are kept as long as its channels. Most of it is the token,
 * in each of them.
 */
const letrasPorConexion = 500_000

/** What all connections share. */
export interface Sala {
  readonly base: BaseDatos
  readonly verificador: Verificador
  readonly sinLeer: SinLeer
  readonly oyentes: Oyentes
  readonly sesiones: Sesiones
}

/** One client's socket with the channels it has joined. */
export class Conexion implements Salida {
  readonly #sala: Sala
  readonly #socket: WebSocket
  readonly #tubo: Socket
  /** Whose notices count together as not read. */
  readonly #quien: string
  readonly #version: Version
  /** The key in the address: whoever is not signed in listens with it. */
  readonly #llave: string
  readonly #canales = new Map<string, Canal>()
  #anterior: Promise<void> = Promise.resolve()
  /** Resolves when the client has taken the last answer. */
  #respuesta: Promise<void> = Promise.resolve()
  #reunida = false
  #plazo: NodeJS.Timeout | undefined

  constructor(sala: Sala, socket: WebSocket, peticion: IncomingMessage, quien: string) {
    const parametros = new URL(peticion.url ?? '', 'http://localhost').searchParams
    this.#sala = sala
    this.#socket = socket
    this.#tubo = peticion.socket
    this.#quien = quien
    this.#version = parametros.get('vsn') === '2.0.0' ? '2.0.0' : '1.0.0'
    this.#llave = parametros.get('apikey') ?? ''
    socket.on('message', (datos, esBinario) => {
      // Binary messages are broadcasts, which are not offered.
      if (!esBinario) this.#recibir(datos.toString())
    })
    this.#tubo.on('drain', () => this.#medir())
    socket.on('close', () => {
      clearTimeout(this.#plazo)
      for (const canal of this.#canales.values()) this.alTerminar(canal)
    })
  }

  enviar(sobre: Omit<Trama, 'carga'>, carga: string, alSalir?: () => void): void {
    if (this.#socket.readyState !== this.#socket.OPEN) {
      alSalir?.()
      return
    }
    this.#reunir()
    this.#socket.send(escribirTrama(this.#version, sobre, carga), alSalir)
    if (this.#socket.bufferedAmount > bytesSinLeer) this.#socket.terminate()
  }

  /** Gathers what is sent in one go: a write for each message of a bulk change would cost more than all the rest. */
  #reunir(): void {
    if (this.#reunida) return
    this.#reunida = true
    this.#tubo.cork()
    process.nextTick(() => {
      this.#reunida = false
      this.#tubo.uncork()
      this.#medir()
    })
  }

  /** Counts what the client has not read. The little that the system takes at its next chance is nothing. */
  #medir(): void {
    const largo = this.#tubo.writableNeedDrain ? this.#tubo.writableLength : 0
    this.#sala.sinLeer.medir(this.#tubo, this.#quien, largo)
    if (largo === 0) {
      clearTimeout(this.#plazo)
      this.#plazo = undefined
    } else if (this.#sala.sinLeer.debeLeer(this.#quien)) this.#socket.terminate()
    else this.#plazo ??= setTimeout(() => this.#socket.terminate(), LIMITE_SIN_LEER_MS).unref()
  }

  alTerminar(canal: Canal): void {
    canal.cerrar()
    if (this.#canales.get(canal.tema) === canal) this.#canales.delete(canal.tema)
    this.#sala.oyentes.quitar(canal.suscripciones)
    this.#sala.sesiones.soltar(canal)
  }

  #recibir(texto: string): void {
    const trama = leerTrama(this.#version, texto)
    if (!trama) {
      this.#socket.close(1007, 'unreadable message')
      return
    }
    // Messages are handled in their order: a channel may be left and joined again in one breath. Meanwhile no more is
    // read, or whoever asks without end and never reads an answer would fill the memory.
    this.#socket.pause()
    this.#anterior = this.#anterior.then(async () => {
      await this.#atender(trama, texto.length)
      await this.#respuesta
      this.#socket.resume()
    })
  }

  async #atender(trama: Trama, largo: number): Promise<void> {
    const canal = this.#canales.get(trama.tema)
    switch (trama.evento) {
      case 'heartbeat':
        return this.#responder(trama, 'ok', {})
      case 'phx_join':
        return this.#unir(trama, largo)
      case 'phx_leave':
        if (canal?.refUnion === trama.refUnion) this.alTerminar(canal)
        return this.#responder(trama, 'ok', {})
      case 'access_token':
        if (canal) await this.#renovar(canal, trama)
        return
      default:
        return this.#responder(trama, 'error', { reason: `unsupported event ${trama.evento}` })
    }
  }

  async #unir(trama: Trama, largo: number): Promise<void> {
    const anterior = this.#canales.get(trama.tema)
    if (anterior) this.alTerminar(anterior)
    if (this.#canales.size >= canalesPorConexion) {
      return this.#responder(trama, 'error', { reason: 'ChannelRateLimitReached: Too many channels' })
    }
    let canal: Canal | undefined
    // The socket may close, or the token end, during any of the pauses below.
    const sigue = (): boolean => this.#canales.get(trama.tema) === canal
    try {
      const { config } = (trama.carga ?? {}) as { config?: { postgres_changes?: unknown } }
      const pedidos = leerPedidos(config?.postgres_changes)
      const otros = [...this.#canales.values()]
      const otras = otros.reduce((suma, uno) => suma + uno.suscripciones.length, 0)
      const letras = otros.reduce((suma, uno) => suma + uno.largo, largo)
      if (otras + pedidos.length > suscripcionesPorConexion || letras > letrasPorConexion) {
        throw new ErrorDeSuscripcion('Too many subscriptions on one connection')
      }
      const persona = await this.#personaDe(trama)
      if (this.#socket.readyState !== this.#socket.OPEN) return
      canal = new Canal(this, trama.tema, trama.refUnion, persona, largo)
      this.#canales.set(trama.tema, canal)
      await this.#sala.sesiones.seguir(canal)
      const suscripciones = await crearSuscripciones(this.#sala.base, canal, pedidos)
      if (!sigue()) return
      canal.suscripciones = suscripciones
      this.#sala.oyentes.agregar(suscripciones)
      this.#responder(trama, 'ok', {
        postgres_changes: pedidos.map((pedido, cual) => ({ id: suscripciones[cual]?.id, ...pedido })),
      })
      if (pedidos.length > 0) canal.avisar('ok', 'Subscribed to PostgreSQL')
    } catch (causa) {
      if (canal) this.alTerminar(canal)
      this.#responder(trama, 'error', { reason: motivoDe(causa) })
    }
  }

  async #renovar(canal: Canal, trama: Trama): Promise<void> {
    try {
      const persona = await this.#personaDe(trama)
      // A channel that was left meanwhile must not come back to life.
      if (this.#canales.get(trama.tema) !== canal) return
      canal.renovar(persona)
      await this.#sala.sesiones.seguir(canal)
    } catch (causa) {
      canal.reiniciar(motivoDe(causa))
    }
  }

  #personaDe({ carga }: Trama): Promise<Persona> {
    const { access_token: token } = (carga ?? {}) as { access_token?: unknown }
    return personaDe(this.#sala.base, this.#sala.verificador, typeof token === 'string' ? token : this.#llave)
  }

  #responder({ refUnion, ref, tema }: Trama, status: 'ok' | 'error', response: object): void {
    const texto = JSON.stringify({ status, response })
    this.#respuesta = new Promise<void>((listo) => {
      this.enviar({ refUnion, ref, tema, evento: 'phx_reply' }, texto, listo)
    })
  }
}

function motivoDe(causa: unknown): string {
  if (causa instanceof ErrorDeSuscripcion) return causa.message
  if (causa instanceof ErrorDeIdentidad) {
    return `InvalidJWTToken: ${causa.codigo === 'PGRST303' ? 'Token has expired' : causa.message}`
  }
  console.error('Change feeds: a channel could not be joined.', causa)
  return 'Unable to subscribe to changes'
}
