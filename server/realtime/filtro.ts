import { arregloEnTexto } from '../database/citar.ts'

/** Refuses a subscription with a reason that the client library hands to its caller. */
export class ErrorDeSuscripcion extends Error {}

/**
 * Comparisons that a filter may make. No patterns: a filter runs at every change of its table, so it must never take
 * long.
 */
const comparaciones = {
  eq: '=',
  neq: '<>',
  lt: '<',
  lte: '<=',
  gt: '>',
  gte: '>=',
} as const

type Operador = keyof typeof comparaciones | 'in'

export interface Condicion {
  readonly columna: string
  readonly operador: Operador
  /** The value to compare with; for `in`, a list as the database writes it, `{"a","b"}`. */
  readonly valor: string
}

/** What a subscriber asks of a row: every condition holds. The text is the filter as the client sent it. */
export interface Filtro {
  readonly texto: string
  readonly condiciones: readonly Condicion[]
}

const condicionesPorFiltro = 10

const cabecera = /([^=,]+)=([a-z]+)\./y
const valorSuelto = /"((?:[^"\\]|\\.)*)"(?=,|$)|([^,]*)/y
// Blanks can match only one part of this expression: where several could take them, a long row of them would never be
// read to its end.
const valorDeLista = /(?:\s*"((?:[^"\\]|\\.)*)"\s*|([^,()"]*))([,)])/y

/** Reads `column=operator.value,…`; a value that holds a comma or a bracket stands in double quotes. */
export function leerFiltro(texto: string): Filtro {
  let posicion = 0
  const leer = (patron: RegExp): RegExpExecArray => {
    patron.lastIndex = posicion
    const hallado = patron.exec(texto)
    if (!hallado) throw new ErrorDeSuscripcion(`Error parsing \`filter\` params: ${JSON.stringify(texto)}`)
    posicion = patron.lastIndex
    return hallado
  }
  const leerValor = (): string => {
    const [, citado, suelto = ''] = leer(valorSuelto)
    return citado === undefined ? suelto : sinEscapes(citado)
  }
  const leerLista = (): string => {
    leer(/\(/y)
    const valores: string[] = []
    for (let cierre: string | undefined; cierre !== ')'; ) {
      const [, citado, suelto = '', separador] = leer(valorDeLista)
      valores.push(citado === undefined ? suelto.trim() : sinEscapes(citado))
      cierre = separador
    }
    return arregloEnTexto(valores)
  }

  const condiciones: Condicion[] = []
  while (posicion < texto.length) {
    if (condiciones.length > 0) leer(/,/y)
    if (condiciones.length === condicionesPorFiltro) {
      throw new ErrorDeSuscripcion(`A filter holds at most ${condicionesPorFiltro} conditions`)
    }
    const [, columna = '', operador = ''] = leer(cabecera)
    if (!esOperador(operador)) {
      throw new ErrorDeSuscripcion(`Unknown filter operator ${JSON.stringify(operador)}`)
    }
    condiciones.push({ columna, operador, valor: operador === 'in' ? leerLista() : leerValor() })
  }
  return { texto, condiciones }
}

/**
 * The condition on a cell of the column's type, so that values compare as the database compares them. `valor` is an
 * expression for the condition's value as text.
 */
export function condicionSql({ operador }: Condicion, celda: string, tipo: string, valor: string): string {
  return operador === 'in'
    ? `${celda} = any (${valor}::${tipo}[])`
    : `${celda} ${comparaciones[operador]} ${valor}::${tipo}`
}

const esOperador = (operador: string): operador is Operador =>
  operador === 'in' || Object.hasOwn(comparaciones, operador)

const sinEscapes = (citado: string): string => citado.replace(/\\(.)/g, '$1')
