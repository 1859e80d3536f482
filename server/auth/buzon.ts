import { randomUUID } from 'node:crypto'
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import { type Ajustes, esDeEstaMaquina } from '../ajustes.ts'

interface Carta {
  readonly para: string
  readonly asunto: string
  readonly texto: string
}

/** Seconds to wait before each further try; a link in a mail is worth nothing after an hour. */
const reintentos = [20, 120, 600]
const valenMs = 60 * 60 * 1000

/**
 * Mail on its way out. Every message lies in the folder `correo`, readable as it is; where a mail server is set
 * it is also sent, in the background, so that nobody can tell from the time taken whether an account exists.
 */
export class Buzon {
  readonly #carpeta: string
  /** What the mail server has not taken yet: a restart would lose it. */
  readonly #porEntregar: string
  readonly #transporte: ReturnType<typeof transporteA> | undefined
  readonly #remitente: string
  readonly #direccion: string
  /** What the mails call the platform. */
  readonly nombre: string

  constructor({ carpetaDatos, correo }: Pick<Ajustes, 'carpetaDatos' | 'correo'>) {
    this.#carpeta = join(carpetaDatos, 'correo')
    this.#porEntregar = join(carpetaDatos, 'correo-por-entregar')
    this.#transporte = correo.servidor && transporteA(correo.servidor)
    const partes = /^(.*)<([^<>]+)>$/.exec(correo.remitente)
    this.#direccion = enUnaLinea(partes?.[2] ?? correo.remitente)
    this.nombre = enUnaLinea(partes?.[1] ?? '') || this.#direccion
    this.#remitente = `${enCabecera(this.nombre)} <${this.#direccion}>`
    if (this.#transporte) void this.#retomar()
  }

  async enviar(carta: Carta): Promise<void> {
    const id = randomUUID()
    const ahora = new Date()
    const mensaje = [
      `Date: ${ahora.toUTCString().replace('GMT', '+0000')}`,
      `From: ${this.#remitente}`,
      `To: <${enUnaLinea(carta.para)}>`,
      `Subject: ${enCabecera(carta.asunto)}`,
      `Message-ID: <${id}@${this.#direccion.split('@').at(-1)}>`,
      'MIME-Version: 1.0',
      'Content-Type: text/plain; charset=utf-8',
      'Content-Transfer-Encoding: 8bit',
      '',
      ...carta.texto.split(/\r?\n/),
      '',
    ].join('\r\n')

    // The messages hold links that open accounts.
    await mkdir(this.#carpeta, { recursive: true, mode: 0o700 })
    const archivo = `${ahora.toISOString().replaceAll(':', '-')}-${id.slice(0, 8)}.eml`
    await writeFile(join(this.#carpeta, archivo), mensaje, { mode: 0o600 })
    if (!this.#transporte) return
    await mkdir(this.#porEntregar, { recursive: true, mode: 0o700 })
    await writeFile(join(this.#porEntregar, archivo), mensaje, { mode: 0o600 })
    void this.#entregar(carta.para, mensaje, archivo)
  }

  async #retomar(): Promise<void> {
    for (const archivo of await readdir(this.#porEntregar).catch(() => [])) {
      const mensaje = await readFile(join(this.#porEntregar, archivo), 'utf8')
      const de = (cabecera: string) => new RegExp(`^${cabecera}: (.*)\r$`, 'm').exec(mensaje)?.[1] ?? ''
      if (Date.now() - Date.parse(de('Date')) < valenMs) {
        void this.#entregar(de('To').slice(1, -1), mensaje, archivo)
      } else {
        await rm(join(this.#porEntregar, archivo))
      }
    }
  }

  async #entregar(para: string, mensaje: string, archivo: string, intento = 0): Promise<void> {
    try {
      await this.#transporte?.sendMail({ envelope: { from: this.#direccion, to: para }, raw: mensaje })
    } catch (causa) {
      const espera = reintentos[intento]
      const motivo = causa instanceof Error ? causa.message : causa
      console.error(
        `correo: ${archivo} not sent, ${espera ? `next try in ${espera} s` : 'given up'}: ${motivo}`,
      )
      if (espera) {
        setTimeout(() => this.#entregar(para, mensaje, archivo, intento + 1), espera * 1000).unref()
        return
      }
    }
    await rm(join(this.#porEntregar, archivo), { force: true })
  }
}

/** `smtp://` begins in the clear and changes to TLS, `smtps://` begins with it. */
function transporteA({ protocol, hostname, port, username, password }: URL) {
  const deAqui = esDeEstaMaquina(hostname)
  const secure = protocol === 'smtps:'
  return createTransport({
    host: hostname.replace(/^\[|\]$/g, ''),
    port: Number(port) || (secure ? 465 : 587),
    secure,
    ...(username && { auth: { user: decodeURIComponent(username), pass: decodeURIComponent(password) } }),
    // A password leaves this machine encrypted or not at all. On it a mail server has a certificate that nobody signed.
    requireTLS: Boolean(username) && !deAqui,
    tls: { rejectUnauthorized: !deAqui },
  })
}

/** A line end in a header would let its text add headers of its own. */
function enUnaLinea(texto: string): string {
  return texto.replace(/[\r\n]+/g, ' ').trim()
}

function enCabecera(texto: string): string {
  const linea = enUnaLinea(texto)
  return /^[\w .,!?-]*$/.test(linea) ? linea : `=?UTF-8?B?${Buffer.from(linea).toString('base64')}?=`
}
