import { type PGlite, parse, protocol } from '@electric-sql/pglite'

const { serialize } = protocol
const recordadas = 300

interface Sentencia {
  readonly nombre: string
  /** The types of its values. */
  readonly tipos: readonly number[]
}

/** Runs statements and keeps their plans: to plan a read by key takes several times as long as to carry it out. */
export class Preparadas {
  readonly #motor: PGlite
  /** By their text, the longest unused first. */
  readonly #conocidas = new Map<string, Sentencia>()
  #cuenta = 0

  constructor(motor: PGlite) {
    this.#motor = motor
  }

  async consultar(texto: string, valores: readonly unknown[]): Promise<unknown[]> {
    const sentencia = this.#conocidas.get(texto) ?? (await this.#preparar(texto))
    this.#conocidas.delete(texto)
    this.#conocidas.set(texto, sentencia)
    const { serializers, parsers } = this.#motor
    const values = valores.map((valor, lugar) => {
      if (valor === null || valor === undefined) return null
      return serializers[sentencia.tipos[lugar] ?? 0]?.(valor) ?? String(valor)
    })
    try {
      const mensajes = await this.#enviar(
        serialize.bind({ statement: sentencia.nombre, values }),
        serialize.describe({ type: 'P' }),
        serialize.execute(),
      )
      return parse.parseResults(mensajes, parsers)[0]?.rows ?? []
    } catch (causa) {
      // A table may have changed under it: the next time it is prepared anew.
      await this.#soltar(texto, sentencia)
      throw causa
    }
  }

  async #preparar(text: string): Promise<Sentencia> {
    const [masVieja] = this.#conocidas
    if (masVieja && this.#conocidas.size >= recordadas) await this.#soltar(...masVieja)
    const name = `s${this.#cuenta++}`
    const mensajes = await this.#enviar(
      serialize.parse({ name, text }),
      serialize.describe({ type: 'S', name }),
    )
    return { nombre: name, tipos: parse.parseDescribeStatementResults(mensajes) }
  }

  async #soltar(texto: string, { nombre: name }: Sentencia): Promise<void> {
    this.#conocidas.delete(texto)
    await this.#enviar(serialize.close({ type: 'S', name }))
  }

  async #enviar(...partes: readonly Uint8Array[]) {
    return (await this.#motor.execProtocol(Buffer.concat([...partes, serialize.sync()]))).messages
  }
}
