import { ErrorRest } from '../errores.ts'
import type { Campo, PasoJson } from './arbol.ts'

const nivelesMaximos = 10

/** Reads a piece of the query string from left to right. */
export class Cursor {
  readonly #texto: string
  readonly #que: string
  #lugar = 0
  #nivel = 0

  /** `que` names the piece in the error message. */
  constructor(texto: string, que: string) {
    this.#texto = texto
    this.#que = que
  }

  get alFinal(): boolean {
    return this.#lugar >= this.#texto.length
  }

  ve(texto: string): boolean {
    return this.#texto.startsWith(texto, this.#lugar)
  }

  toma(texto: string): boolean {
    if (!this.ve(texto)) return false
    this.#lugar += texto.length
    return true
  }

  exige(texto: string): void {
    if (!this.toma(texto)) this.fallo(`expecting "${texto}"`)
  }

  /** Enters a list. Each level of relations multiplies the rows that the database has to put together. */
  abre(): void {
    this.exige('(')
    if (++this.#nivel > nivelesMaximos) this.fallo(`expecting at most ${nivelesMaximos} levels`)
  }

  cierra(): void {
    this.exige(')')
    this.#nivel--
  }

  /** What a sticky expression matches here, or null. */
  casa(expresion: RegExp): RegExpExecArray | null {
    expresion.lastIndex = this.#lugar
    const hallado = expresion.exec(this.#texto)
    if (hallado) this.#lugar += hallado[0].length
    return hallado
  }

  resto(): string {
    const resto = this.#texto.slice(this.#lugar)
    this.#lugar = this.#texto.length
    return resto
  }

  exigeFinal(): void {
    if (!this.alFinal) this.fallo('expecting end of input')
  }

  fallo(esperado: string): never {
    const aqui = this.alFinal ? 'end of input' : JSON.stringify(this.#texto[this.#lugar])
    throw new ErrorRest(
      400,
      'PGRST100',
      `"failed to parse ${this.#que} (${this.#texto})" (line 1, column ${this.#lugar + 1})`,
      { details: `unexpected ${aqui} ${esperado}` },
    )
  }
}

const entreComillas = /"((?:[^"\\]|\\.)*)"/sy
const nombreSimple = /(?:[\p{L}\p{N}_$ ]|-(?!>))+/uy
const indice = /-?\d+(?=$|[-:.,)])/y
const claveSimple = /(?:[^-(:.,>)"]|-(?!>))+/y

export function leerNombre(cursor: Cursor): string {
  const citado = cursor.casa(entreComillas)?.[1]
  const nombre = citado === undefined ? cursor.casa(nombreSimple)?.[0] : sinEscapes(citado)
  // Names become part of the statement's text, where this character would end it.
  if (!nombre || nombre.includes('\0')) return cursor.fallo('expecting a name')
  return nombre
}

export function leerCampo(cursor: Cursor): Campo {
  const nombre = leerNombre(cursor)
  const pasos: PasoJson[] = []
  while (cursor.ve('->')) {
    const comoTexto = cursor.toma('->>')
    if (!comoTexto) cursor.exige('->')
    pasos.push({ clave: leerClave(cursor), comoTexto })
  }
  return { nombre, pasos }
}

function leerClave(cursor: Cursor): string | number {
  const numero = cursor.casa(indice)?.[0]
  if (numero !== undefined) return Number(numero)
  const citada = cursor.casa(entreComillas)?.[1]
  if (citada !== undefined) return sinEscapes(citada)
  return cursor.casa(claveSimple)?.[0] ?? cursor.fallo('expecting a JSON key')
}

const citadoEnLista = /"((?:[^"\\]|\\.)*)"(?=[,)])/sy
const arreglo = /\{[^{}]*\}(?=[,)])/y
const hastaSeparador = /[^,)]*/y

/** One value inside parentheses. Quotes count only when they enclose all of it. */
export function leerValorDeLista(cursor: Cursor): string {
  const citado = cursor.casa(citadoEnLista)?.[1]
  if (citado !== undefined) return sinEscapes(citado)
  return cursor.casa(hastaSeparador)?.[0] ?? ''
}

/** As `leerValorDeLista`, where an array such as `{a,b}` may stand too. */
export function leerValorDeGrupo(cursor: Cursor): string {
  return cursor.casa(arreglo)?.[0] ?? leerValorDeLista(cursor)
}

const sinEscapes = (texto: string): string => texto.replace(/\\(.)/gs, '$1')
