/** Refuses a subscription with a reason that the client library hands to its caller. */
export class ErrorDeSuscripcion extends Error {}

const comparaciones = {
  eq: '=',
  neq: '<>',
  lt: '<',
  lte: '<=',
  gt: '>',
  gte: '>=',
  like: 'like',
  ilike: 'ilike',
  match: '~',
  imatch: '~*',
} as const

type Comparacion = keyof typeof comparaciones

export type Condicion = { readonly columna: string; readonly negada: boolean } & (
  | { readonly operador: Comparacion | 'isdistinct'; readonly valor: string }
  | { readonly operador: 'in'; readonly valores: readonly string[] }
  | { readonly operador: 'is'; readonly valor: 'null' | 'true' | 'false' | 'unknown' }
)

/** What a subscriber asks of a row: every condition holds. The text is the filter as the client sent it. */
export interface Filtro {
  readonly texto: string
  readonly condiciones: readonly Condicion[]
}

const cabecera = /([^=,]+)=(not\.)?([a-z]+)\./y
const valorSuelto = /"((?:[^"\\]|\\.)*)"(?=,|$)|([^,]*)/y
const valorDeLista = /\s*(?:"((?:[^"\\]|\\.)*)"|([^,()"]*))\s*([,)])/y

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
  const leerLista = (): string[] => {
    leer(/\(/y)
    const valores: string[] = []
    for (let cierre: string | undefined; cierre !== ')'; ) {
      const [, citado, suelto = '', separador] = leer(valorDeLista)
      valores.push(citado === undefined ? suelto.trim() : sinEscapes(citado))
      cierre = separador
    }
    return valores
  }

  const condiciones: Condicion[] = []
  while (posicion < texto.length) {
    if (condiciones.length > 0) leer(/,/y)
    const [, columna = '', no, operador = ''] = leer(cabecera)
    const comun = { columna, negada: no !== undefined }
    if (operador === 'in') {
      condiciones.push({ ...comun, operador, valores: leerLista() })
    } else if (operador === 'is') {
      const valor = leerValor()
      if (valor !== 'null' && valor !== 'true' && valor !== 'false' && valor !== 'unknown') {
        throw new ErrorDeSuscripcion(`The filter operator \`is\` does not take ${JSON.stringify(valor)}`)
      }
      condiciones.push({ ...comun, operador, valor })
    } else if (operador === 'isdistinct' || esComparacion(operador)) {
      condiciones.push({ ...comun, operador, valor: leerValor() })
    } else {
      throw new ErrorDeSuscripcion(`Unknown filter operator ${JSON.stringify(operador)}`)
    }
  }
  return { texto, condiciones }
}

/**
 * The condition on a row named `fila`. `ligar` takes a value and gives its placeholder; `tipo` is the column's
 * type, so that values compare as the database compares them.
 */
export function condicionSql(
  condicion: Condicion,
  columna: string,
  tipo: string,
  ligar: (valor: string | readonly string[]) => string,
): string {
  const sql = sinNegar(condicion, `fila.${columna}`, tipo, ligar)
  return condicion.negada ? `not (${sql})` : sql
}

function sinNegar(
  condicion: Condicion,
  celda: string,
  tipo: string,
  ligar: (valor: string | readonly string[]) => string,
): string {
  switch (condicion.operador) {
    case 'in':
      return `${celda} = any (${ligar(condicion.valores)}::text[]::${tipo}[])`
    case 'is':
      return `${celda} is ${condicion.valor}`
    case 'isdistinct':
      // The library writes its null as this word.
      return condicion.valor === 'null'
        ? `${celda} is not null`
        : `${celda} is distinct from ${ligar(condicion.valor)}::text::${tipo}`
    case 'like':
    case 'ilike':
    case 'match':
    case 'imatch':
      return `${celda}::text ${comparaciones[condicion.operador]} ${ligar(condicion.valor)}::text`
    default:
      return `${celda} ${comparaciones[condicion.operador]} ${ligar(condicion.valor)}::text::${tipo}`
  }
}

function esComparacion(operador: string): operador is Comparacion {
  return Object.hasOwn(comparaciones, operador)
}

function sinEscapes(citado: string): string {
  return citado.replace(/\\(.)/g, '$1')
}
