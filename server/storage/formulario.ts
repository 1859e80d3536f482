import { peticionInvalida } from './errores.ts'

interface Formulario {
  readonly campos: ReadonlyMap<string, string>
  readonly tipo: string
  readonly archivo: AsyncIterable<Uint8Array>
}

/** The most that may come before the file: it is held in memory before anybody has looked at the sender's rights. */
const bytesAntesDelArchivo = 64 * 1024
/**
 * The longest separator that the standard allows. A body full of near matches takes the longer to search, the longer it
 * is.
 */
const largoDeLimite = 70

/** Opens a multipart form whose fields come before its one file; the file is handed on as it arrives. */
export async function abrirFormulario(
  cuerpo: AsyncIterable<Uint8Array>,
  tipoDeContenido: string,
): Promise<Formulario> {
  const [, citado, suelto] = /;\s*boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(tipoDeContenido) ?? []
  const limite = citado ?? suelto
  if (!limite || limite.length > largoDeLimite) throw peticionInvalida('multipart body without a boundary')
  const separador = Buffer.from(`\r\n--${limite}`)
  const lector = new Lector(cuerpo)
  const campos = new Map<string, string>()

  await lector.textoHasta(separador)
  while (true) {
    // A separator is followed by a line end, the last one by two dashes.
    if ((await lector.textoHasta(Buffer.from('\r\n'))).trim() !== '') {
      throw peticionInvalida('multipart body without a file')
    }
    const cabeceras = await lector.textoHasta(Buffer.from('\r\n\r\n'))
    if (/;\s*filename\*?=/i.test(cabeceras)) {
      const tipo = /^content-type:(.*)/im.exec(cabeceras)?.[1]?.trim() || 'application/octet-stream'
      return { campos, tipo, archivo: lector.trozosHasta(separador) }
    }
    const nombre = /;\s*name="([^"]*)"/i.exec(cabeceras)?.[1] ?? ''
    campos.set(nombre, await lector.textoHasta(separador))
  }
}

class Lector {
  readonly #fuente: AsyncIterator<Uint8Array>
  // The first separator has no line end before it.
  #pendiente = Buffer.from('\r\n')
  #enTexto = 0

  constructor(cuerpo: AsyncIterable<Uint8Array>) {
    this.#fuente = cuerpo[Symbol.asyncIterator]()
  }

  async textoHasta(marca: Buffer): Promise<string> {
    let donde = this.#pendiente.indexOf(marca)
    while (donde < 0) {
      if (this.#enTexto + this.#pendiente.length > bytesAntesDelArchivo) {
        throw peticionInvalida('multipart fields too long')
      }
      await this.#leerMas()
      donde = this.#pendiente.indexOf(marca)
    }
    this.#enTexto += donde
    return this.#tomar(donde, marca).toString()
  }

  async *trozosHasta(marca: Buffer): AsyncGenerator<Uint8Array> {
    let donde = this.#pendiente.indexOf(marca)
    while (donde < 0) {
      // The last bytes may be the beginning of the mark.
      const seguro = Math.max(0, this.#pendiente.length - marca.length)
      if (seguro > 0) yield this.#pendiente.subarray(0, seguro)
      this.#pendiente = this.#pendiente.subarray(seguro)
      await this.#leerMas()
      donde = this.#pendiente.indexOf(marca)
    }
    yield this.#tomar(donde, marca)
  }

  #tomar(hasta: number, marca: Buffer): Buffer {
    const tomado = this.#pendiente.subarray(0, hasta)
    this.#pendiente = this.#pendiente.subarray(hasta + marca.length)
    return tomado
  }

  /**
   * Reads at least as much again as is held: what comes byte by byte would else be copied and searched once for each
   * byte.
   */
  async #leerMas(): Promise<void> {
    const trozos: Uint8Array[] = [this.#pendiente]
    for (let nuevos = 0; nuevos === 0 || nuevos < this.#pendiente.length; ) {
      const { done, value } = await this.#fuente.next()
      if (done && nuevos === 0) throw peticionInvalida('multipart body ended early')
      if (done) break
      trozos.push(value)
      nuevos += value.length
    }
    this.#pendiente = Buffer.concat(trozos)
  }
}
