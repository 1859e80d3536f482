import { filaEntera, type Nivel } from './lectura.ts'
import type { Valores } from './valores.ts'

/** One statement for a whole request. It gives one row, a `Resultado`. */
export interface Sentencia {
  readonly texto: string
  readonly valores: readonly string[]
}

export interface Resultado {
  /** The answer as text, made by the database and handed on as it is: a JSON list, or lines of CSV. */
  readonly cuerpo: string | null
  /** Whether there were more rows than the caller can get at once; then the answer lacks some. */
  readonly excede: boolean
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
  /** More bytes of rows are never put together, whatever the caller asks for. */
  readonly largoMaximo: number
}

export function cerrar(
  valores: Valores,
  { antes, nivel, formato, deValores, contadas, conTotal, largoMaximo }: Partes,
): Sentencia {
  const filas = contadas ? `(select count(*)::int from ${contadas})` : 'count(*)::int'
  const total =
    conTotal && nivel.pagina !== '' ? `(select count(*)::int ${nivel.desdeContable})` : 'null::int'
  const desde = `(select ${nivel.columnas} ${nivel.desde}${nivel.orden}${nivel.pagina}) f`
  const partes = formato === null ? `null as cuerpo, false as excede` : cuerpoSql(formato, largoMaximo)
  const texto = `${antes ? `with ${antes} ` : ''}select ${partes}, ${filas} as filas, ${total} as total,
    ${ajustesDeRespuesta}
    from ${formato === null ? desde : medidas(desde, piezaSql(formato, deValores === true))}`
  return { texto, valores: valores.lista }
}

/**
 * Settings by which a function chooses its status and headers. Read last, when everything that may set them has run.
 */
const ajustesDeRespuesta = `nullif(current_setting('response.status', true), '') as estado,
    nullif(current_setting('response.headers', true), '') as cabeceras`

/** A row as it stands in the answer. */
function piezaSql({ tipo }: Formato, deValores: boolean): string {
  if (tipo === 'csv') return `substr((${filaEntera})::text, 2, length((${filaEntera})::text) - 2)`
  return deValores ? 'to_json(f.valor)' : `row_to_json(${filaEntera})`
}

/** The pieces, each with the length of all up to it. `offset 0` keeps the database from making each piece twice. */
const medidas = (desde: string, pieza: string): string =>
  `(select p.pieza, sum(coalesce(octet_length(p.pieza::text), 0)) over (rows unbounded preceding) as hasta
    from (select ${pieza} as pieza from ${desde} offset 0) p) p`

function cuerpoSql({ tipo, sinNulos }: Formato, largoMaximo: number): string {
  const cabe = `filter (where p.hasta <= ${largoMaximo})`
  const lista = `coalesce(json_agg(p.pieza) ${cabe}, '[]')`
  const cuerpo =
    tipo === 'csv'
      ? `coalesce(string_agg(p.pieza, E'\\n') ${cabe}, '')`
      : `${sinNulos ? `json_strip_nulls(${lista})` : lista}::text`
  return `${cuerpo} as cuerpo, coalesce(max(p.hasta) > ${largoMaximo}, false) as excede`
}
