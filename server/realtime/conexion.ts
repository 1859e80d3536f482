import type { IncomingMessage } from 'node:http'
import type { Socket } from 'node:net'
import type { WebSocket } from 'ws'
import { ErrorDeIdentidad } from '../identidad.ts'
import type { Plataforma } from '../plataforma.ts'
import { Canal, type Salida } from './canal.ts'
import { ErrorDeSuscripcion } from './filtro.ts'
import type { Oyentes } from './oyentes.ts'
import { type Persona, personaDe } from './persona.ts'
import { crearSuscripciones, leerPedidos } from './suscripcion.ts'
import { escribirTrama, leerTrama, type Trama, type Version } from './trama.ts'

/** A client that reads too slowly is cut off: it joins again and loads afresh, and the memory stays bounded. */
const bytesSinLeer = 16_000_000
const canalesPorConexion = 100

/** One client's socket with the channels it has joined. */
export class Conexion implements Salida {
  readonly #plataforma: Plataforma
  readonly #oyentes: Oyentes
  readonly #socket: WebSocket
  readonly #tubo: Socket
  readonly #version: Version
  /** The key in the address: whoever is not signed in listens with it. */
  readonly #llave: string
  readonly #canales = new Map<string, Canal>()
  #anterior: Promise<void> = Promise.resolve()
  #reunida = false

  constructor(plataforma: Plataforma, oyentes: Oyentes, socket: WebSocket, peticion: IncomingMessage) {
    const parametros = new URL(peticion.url ?? '', 'http://localhost').searchParams
    this.#plataforma = plataforma
    this.#oyentes = oyentes
    this.#socket = socket
    this.#tubo = peticion.socket
    this.#version = parametros.get('vsn') === '2.0.0' ? '2.0.0' : '1.0.0'
    this.#llave = parametros.get('apikey') ?? ''
    socket.on('message', (datos, esBinario) => {
      // Only a broadcast comes in binary form.
      if (!esBinario) this.#recibir(datos.toString())
    })
    socket.on('close', () => {
      for (const canal of this.#canales.values()) this.alTerminar(canal)
    })
  }

  enviar(sobre: Omit<Trama, 'carga'>, carga: string): void {
    if (this.#socket.readyState !== this.#socket.OPEN) return
    this.#reunir()
    this.#socket.send(escribirTrama(this.#version, sobre, carga))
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
    })
  }

  alTerminar(canal: Canal): void {
    canal.cerrar()
    if (this.#canales.get(canal.tema) === canal) this.#canales.delete(canal.tema)
    this.#oyentes.quitar(canal.suscripciones)
  }

  #recibir(texto: string): void {
    const trama = leerTrama(this.#version, texto)
    // In their order: a channel may be left and joined again in one breath.
    if (trama) this.#anterior = this.#anterior.then(() => this.#atender(trama))
    else this.#socket.close(1007, 'unreadable message')
  }

  async #atender(trama: Trama): Promise<void> {
    const canal = this.#canales.get(trama.tema)
    switch (trama.evento) {
      case 'heartbeat':
        return this.#responder(trama, 'ok', {})
      case 'phx_join':
        return this.#unir(trama)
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

  async #unir(trama: Trama): Promise<void> {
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
      const persona = await this.#personaDe(trama)
      if (this.#socket.readyState !== this.#socket.OPEN) return
      canal = new Canal(this, trama.tema, trama.refUnion, persona)
      this.#canales.set(trama.tema, canal)
      const suscripciones = await crearSuscripciones(this.#plataforma.base, canal, pedidos)
      if (!sigue()) return
      canal.suscripciones = suscripciones
      await this.#oyentes.agregar(suscripciones)
      if (!sigue()) return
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
      canal.renovar(await this.#personaDe(trama))
    } catch (causa) {
      canal.reiniciar(motivoDe(causa))
    }
  }

  #personaDe({ carga }: Trama): Promise<Persona> {
    const { access_token: token } = (carga ?? {}) as { access_token?: unknown }
    return personaDe(this.#plataforma.verificador, typeof token === 'string' ? token : this.#llave)
  }

  #responder({ refUnion, ref, tema }: Trama, status: 'ok' | 'error', response: object): void {
    this.enviar({ refUnion, ref, tema, evento: 'phx_reply' }, JSON.stringify({ status, response }))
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
