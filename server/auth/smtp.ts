import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { hostname } from 'node:os'
import { connect as connectSeguro } from 'node:tls'

interface Sobre {
  readonly de: string
  readonly para: string
  /** The whole message, headers first, lines ending in CRLF. */
  readonly mensaje: string
}

const paciencia = 30_000

/** Hands one message to a mail server: `smtp://` begins in the clear and changes to TLS, `smtps://` begins with it. */
export async function entregarPorSmtp(servidor: URL, sobre: Sobre): Promise<void> {
  const anfitrion = servidor.hostname.replace(/^\[|\]$/g, '')
  const seguro = servidor.protocol === 'smtps:'
  const puerto = Number(servidor.port) || (seguro ? 465 : 587)
  let charla = await Charla.abrir(
    seguro
      ? connectSeguro({ host: anfitrion, port: puerto, servername: nombreParaTls(anfitrion) })
      : connect(puerto, anfitrion),
    seguro,
  )
  try {
    await charla.escuchar(220)
    let ofrece = await charla.decir(`EHLO ${hostname()}`, 250)
    if (!seguro && /^STARTTLS$/im.test(ofrece)) {
      await charla.decir('STARTTLS', 220)
      charla = await charla.cifrar(anfitrion)
      ofrece = await charla.decir(`EHLO ${hostname()}`, 250)
    }
    if (servidor.username) await identificarse(charla, servidor, ofrece)
    await charla.decir(`MAIL FROM:<${sobre.de}>`, 250)
    await charla.decir(`RCPT TO:<${sobre.para}>`, 250)
    await charla.decir('DATA', 354)
    // A line that is a lone dot would end the message early.
    await charla.decir(`${sobre.mensaje.replace(/^\./gm, '..').replace(/\r\n$/, '')}\r\n.`, 250)
    await charla.decir('QUIT', 221)
  } finally {
    charla.cerrar()
  }
}

async function identificarse(charla: Charla, servidor: URL, ofrece: string): Promise<void> {
  if (!charla.cifrada && !['localhost', '127.0.0.1', '[::1]'].includes(servidor.hostname)) {
    throw new Error('The mail server offers no encryption, so the password was not sent')
  }
  const usuario = decodeURIComponent(servidor.username)
  const clave = decodeURIComponent(servidor.password)
  if (/^AUTH\b.*\bPLAIN\b/im.test(ofrece)) {
    await charla.decir(`AUTH PLAIN ${base64(`\0${usuario}\0${clave}`)}`, 235)
  } else {
    await charla.decir('AUTH LOGIN', 334)
    await charla.decir(base64(usuario), 334)
    await charla.decir(base64(clave), 235)
  }
}

/** Orders and answers over one connection. */
class Charla {
  readonly cifrada: boolean
  readonly #zocalo: Socket
  readonly #trozos: NodeJS.AsyncIterator<Buffer>
  #recibido = ''

  private constructor(zocalo: Socket, cifrada: boolean) {
    this.cifrada = cifrada
    this.#zocalo = zocalo
    this.#trozos = zocalo.iterator({ destroyOnReturn: false })
  }

  static async abrir(zocalo: Socket, cifrada: boolean): Promise<Charla> {
    zocalo.setTimeout(paciencia, () => zocalo.destroy(new Error('The mail server does not answer')))
    // Whoever waits for the connection is told; an error that comes while nobody waits must not end the process.
    zocalo.on('error', () => {})
    await once(zocalo, cifrada ? 'secureConnect' : 'connect')
    return new Charla(zocalo, cifrada)
  }

  async decir(orden: string, esperado: number): Promise<string> {
    this.#zocalo.write(`${orden}\r\n`)
    return this.escuchar(esperado)
  }

  /** The texts of the answer, one a line, without their codes. */
  async escuchar(esperado: number): Promise<string> {
    for (;;) {
      const respuesta = /^(?:\d{3}-.*\r?\n)*(\d{3})(?: .*)?\r?\n/.exec(this.#recibido)
      if (respuesta) {
        this.#recibido = this.#recibido.slice(respuesta[0].length)
        if (Number(respuesta[1]) !== esperado) {
          throw new Error(`The mail server refused: ${respuesta[0].trim()}`)
        }
        return respuesta[0].replace(/^\d{3}[- ]?/gm, '').replaceAll('\r', '')
      }
      const trozo = await this.#trozos.next()
      if (trozo.done) throw new Error('The mail server closed the connection')
      this.#recibido += trozo.value.toString('utf8')
    }
  }

  /**
   * Changes the connection to TLS. What was received before is dropped: somebody in between could have slipped it in.
   */
  async cifrar(anfitrion: string): Promise<Charla> {
    await this.#trozos.return?.()
    this.#zocalo.setTimeout(0)
    return Charla.abrir(
      connectSeguro({ socket: this.#zocalo, servername: nombreParaTls(anfitrion), host: anfitrion }),
      true,
    )
  }

  cerrar(): void {
    this.#zocalo.destroy()
  }
}

function nombreParaTls(anfitrion: string): string | undefined {
  return /^[\d.]+$|:/.test(anfitrion) ? undefined : anfitrion
}

function base64(texto: string): string {
  return Buffer.from(texto).toString('base64')
}
