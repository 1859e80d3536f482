import type { Nivel } from './lectura.ts'
import type { Valores } from './valores.ts'

/** One statement for a whole request. It gives one row, a `Resultado`. */
export interface Sentencia {
  readonly texto: string
  readonly valores: readonly string[]
}

export interface Resultado {
  /** The answer as text, made by the database and handed on as it is: a JSON list, or lines of CSV. */
  readonly cuerpo: string | null
  /** How many rows were found, written or returned. */
  readonly filas: number
  /** How many there are without the limit; null when that is not asked or no limit was set. */
  readonly total: number | null
  /** What a function asked for by setting `response.status` and `response.headers`. */
  readonly estado: string | null
  readonly cabeceras: string | null
}

export interface Formato {
  readonly tipo: 'lista' | 'uno' | 'csv'
  readonly sinNulos: boolean
}

interface Partes {
  /** Statements that go ahead, under the names that the level reads from. */
  readonly antes?: string
  readonly nivel: Nivel
  /** Null: nobody reads the rows, only their number. */
  readonly formato: Formato | null
  /** The rows hold one nameless value each, which stands for the row. */
  readonly deValores?: boolean
  /** Where the rows are counted, when the answer may hold fewer of them. */
  readonly contadas?: string
  readonly conTotal: boolean
}

export function cerrar(
  valores: Valores,
  { antes, nivel, formato, deValores, contadas, conTotal }: Partes,
): Sentencia {
  const filas = contadas ? `(select count(*)::int from ${contadas})` : 'count(*)::int'
  const total =
    conTotal && nivel.pagina !== '' ? `(select count(*)::int ${nivel.desdeContable})` : 'null::int'
  const texto = `${antes ? `with ${antes} ` : ''}select ${formato === null ? 'null' : cuerpoSql(formato, deValores ? 'f.valor' : 'f')} as cuerpo,
    ${filas} as filas, ${total} as total, ${ajustesDeRespuesta}
    from (select ${nivel.columnas} ${nivel.desde}${nivel.orden}${nivel.pagina}) f`
  return { texto, valores: valores.lista }
}

/** Read last, when everything that may set them has run. */
const ajustesDeRespuesta = `nullif(current_setting('response.status', true), '') as estado,
    nullif(current_setting('response.headers', true), '') as cabeceras`

function cuerpoSql({ tipo, sinNulos }: Formato, fila: string): string {
  if (tipo === 'csv') return `coalesce(string_agg(substr(f::text, 2, length(f::text) - 2), E'\\n'), '')`
  const lista = `coalesce(json_agg(${fila}), '[]')`
  return `${sinNulos ? `json_strip_nulls(${lista})` : lista}::text`
}
