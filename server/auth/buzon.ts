import { randomUUID } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ajustes } from '../ajustes.ts'
import { entregarPorSmtp } from './smtp.ts'

interface Carta {
  readonly para: string
  readonly asunto: string
  readonly texto: string
}

/** Seconds to wait before each further try; a link in a mail is worth nothing after an hour. */
const reintentos = [20, 120, 600]

/**
 * Mail on its way out. Every message lies in the folder `correo`, readable as it is; where a mail server is set
 * it is also sent, in the background, so that nobody can tell from the time taken whether an account exists.
 */
export class Buzon {
  readonly #carpeta: string
  readonly #servidor: URL | undefined
  readonly #remitente: string
  readonly #direccion: string
  /** What the mails call the platform. */
  readonly nombre: string

  constructor({ carpetaDatos, correo }: Pick<Ajustes, 'carpetaDatos' | 'correo'>) {
    this.#carpeta = join(carpetaDatos, 'correo')
    this.#servidor = correo.servidor
    const partes = /^(.*)<([^<>]+)>$/.exec(correo.remitente)
    this.#direccion = enUnaLinea(partes?.[2] ?? correo.remitente)
    this.nombre = enUnaLinea(partes?.[1] ?? '') || this.#direccion
    this.#remitente = `${enCabecera(this.nombre)} <${this.#direccion}>`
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
    if (this.#servidor) {
      void this.#entregar(this.#servidor, { de: this.#direccion, para: carta.para, mensaje }, archivo)
    }
  }

  async #entregar(
    servidor: URL,
    sobre: Parameters<typeof entregarPorSmtp>[1],
    archivo: string,
    intento = 0,
  ): Promise<void> {
    try {
      await entregarPorSmtp(servidor, sobre)
    } catch (causa) {
      const espera = reintentos[intento]
      const motivo = causa instanceof Error ? causa.message : causa
      console.error(
        `correo: ${archivo} not sent, ${espera ? `next try in ${espera} s` : 'given up'}: ${motivo}`,
      )
      if (espera) {
        setTimeout(() => this.#entregar(servidor, sobre, archivo, intento + 1), espera * 1000).unref()
      }
    }
  }
}

/** A line end in a header would let its text add headers of its own. */
function enUnaLinea(texto: string): string {
  return texto.replace(/[\r\n]+/g, ' ').trim()
}

function enCabecera(texto: string): string {
  const linea = enUnaLinea(texto)
  return /^[\w .,!?-]*$/.test(linea) ? linea : `=?UTF-8?B?${Buffer.from(linea).toString('base64')}?=`
}
