// QZ Tray runs on the same computer and prints for pages that ask it over a local websocket. Every request is a JSON
// object with a `uid` that its answer repeats. It wants a certificate first, and a signature with all that prints.

const ANFITRIONES = ['localhost', 'localhost.qz.io']
const PUERTOS = { wss: [8181, 8282, 8383, 8484], ws: [8182, 8283, 8384, 8485] } as const
const LIMITE_APERTURA_MS = 5_000
/** QZ Tray may first have to ask the person at the computer. */
const LIMITE_RESPUESTA_MS = 60_000
/** QZ Tray closes a socket on which it hears nothing for some minutes. */
const ENTRE_LATIDOS_MS = 60_000

export interface FirmanteQz {
  /** PEM; without one QZ Tray asks the person at the computer before each print. */
  certificado(): Promise<string | null>
  firmar(peticion: string): Promise<string>
}

interface Pendiente {
  listo(resultado: unknown): void
  fallar(causa: Error): void
}

export class ConexionQz {
  readonly #zocalo: WebSocket
  readonly #firmante: FirmanteQz
  readonly #pendientes = new Map<string, Pendiente>()
  #enviados = 0

  /** Looks for QZ Tray on its ports; rejects when it does not answer on any. */
  static async abrir(firmante: FirmanteQz): Promise<ConexionQz> {
    const protocolo = window.location.protocol === 'https:' ? 'wss' : 'ws'
    for (const anfitrion of ANFITRIONES) {
      for (const puerto of PUERTOS[protocolo]) {
        const zocalo = await abrirZocalo(`${protocolo}://${anfitrion}:${puerto}`)
        if (!zocalo) continue
        const conexion = new ConexionQz(zocalo, firmante)
        await conexion.#presentarse()
        return conexion
      }
    }
    throw new Error('Unable to establish connection with QZ')
  }

  private constructor(zocalo: WebSocket, firmante: FirmanteQz) {
    this.#zocalo = zocalo
    this.#firmante = firmante
    const latido = setInterval(() => this.abierta && zocalo.send('ping'), ENTRE_LATIDOS_MS)
    zocalo.onmessage = ({ data }) => this.#recibir(String(data))
    zocalo.onclose = () => {
      clearInterval(latido)
      for (const { fallar } of this.#pendientes.values()) fallar(new Error('QZ Tray se cerró'))
      this.#pendientes.clear()
    }
  }

  get abierta(): boolean {
    return this.#zocalo.readyState === WebSocket.OPEN
  }

  /** Finds installed printers, or prints. */
  async llamar(call: 'printers.find' | 'print', params: object): Promise<unknown> {
    const peticion = { call, params, timestamp: Date.now() }
    const signature = await this.#firmante.firmar(JSON.stringify(peticion))
    return this.#enviar({ ...peticion, signature, signAlgorithm: 'SHA512' })
  }

  async #presentarse(): Promise<void> {
    try {
      await this.#enviar({ certificate: await this.#firmante.certificado(), timestamp: Date.now() })
    } catch (causa) {
      this.#zocalo.close()
      throw causa
    }
  }

  #enviar(mensaje: object): Promise<unknown> {
    const uid = String(++this.#enviados)
    return new Promise<unknown>((listo, fallar) => {
      if (!this.abierta) throw new Error('QZ Tray se cerró')
      const limite = setTimeout(() => fallar(new Error('QZ Tray no contestó')), LIMITE_RESPUESTA_MS)
      const alTerminar =
        <Valor>(seguir: (valor: Valor) => void) =>
        (valor: Valor) => {
          clearTimeout(limite)
          seguir(valor)
        }
      this.#pendientes.set(uid, { listo: alTerminar(listo), fallar: alTerminar(fallar) })
      this.#zocalo.send(JSON.stringify({ ...mensaje, uid }))
    }).finally(() => this.#pendientes.delete(uid))
  }

  #recibir(texto: string): void {
    const { uid, error, result } = JSON.parse(texto) as { uid?: string; error?: unknown; result?: unknown }
    const pendiente = uid ? this.#pendientes.get(uid) : undefined
    if (error === undefined || error === null) pendiente?.listo(result)
    else pendiente?.fallar(new Error(String(error)))
  }
}

function abrirZocalo(direccion: string): Promise<WebSocket | null> {
  return new Promise((decir) => {
    const zocalo = new WebSocket(direccion)
    const rendirse = () => {
      clearTimeout(limite)
      zocalo.close()
      decir(null)
    }
    const limite = setTimeout(rendirse, LIMITE_APERTURA_MS)
    zocalo.onerror = rendirse
    zocalo.onopen = () => {
      clearTimeout(limite)
      decir(zocalo)
    }
  })
}
