import { peticionInvalida } from './errores.ts'

interface Formulario {
  readonly campos: ReadonlyMap<string, string>
  readonly tipo: string
  readonly archivo: AsyncIterable<Uint8Array>
}

const bytesDeCampo = 64 * 1024

/** Opens a multipart form whose fields come before its one file; the file is handed on as it arrives. */
export async function abrirFormulario(
  cuerpo: AsyncIterable<Uint8Array>,
  tipoDeContenido: string,
): Promise<Formulario> {
  const limite = /;\s*boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(tipoDeContenido)
  if (!limite) throw peticionInvalida('multipart body without a boundary')
  const separador = Buffer.from(`\r\n--${limite[1] ?? limite[2]}`)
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

  constructor(cuerpo: AsyncIterable<Uint8Array>) {
    this.#fuente = cuerpo[Symbol.asyncIterator]()
  }

  async textoHasta(marca: Buffer): Promise<string> {
    let donde = this.#pendiente.indexOf(marca)
    while (donde < 0) {
      if (this.#pendiente.length > bytesDeCampo) throw peticionInvalida('multipart field too long')
      await this.#leerMas()
      donde = this.#pendiente.indexOf(marca)
    }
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

  async #leerMas(): Promise<void> {
    const { done, value } = await this.#fuente.next()
    if (done) throw peticionInvalida('multipart body ended early')
    this.#pendiente = Buffer.concat([this.#pendiente, value])
  }
}
