/*
 * Turns the fields and conditions of a request into SQL expressions, for reads and writes alike.
 * `condicionSql` walks the tree of conditions; at each leaf a field becomes an expression with its
 * type, and that type decides how the compared value is cast. What is compared goes through
 * `valores`, whereas operators are written into the text. Along the way `origen.usadas` collects
 * the columns touched, so it is complete only once the caller has built all its expressions.
 */
import { arregloEnTexto, citar } from '../../database/citar.ts'
import type { Columna, Tabla } from '../catalogo/catalogo.ts'
import type { Campo, Condicion, Operacion } from '../consulta/arbol.ts'
import { ErrorRest } from '../errores.ts'
import type { Valores } from './valores.ts'

/** Rows under a name inside the statement. */
export interface Origen {
  readonly tabla: Tabla
  readonly alias: string
  /** Every column that the statement takes from here: a write returns no others, since reading needs a right. */
  readonly usadas: Set<string>
}

interface Expresion {
  readonly sql: string
  readonly tipo: string
}

function columnaDe(tabla: Tabla, nombre: string): Columna {
  const columna = tabla.columnas.get(nombre)
  if (columna) return columna
  throw new ErrorRest(400, '42703', `column ${tabla.nombre}.${nombre} does not exist`)
}

export function expresionDe(campo: Campo, origen: Origen, valores: Valores): Expresion {
  const { tipo } = columnaDe(origen.tabla, campo.nombre)
  // The whole column counts as used, even when a single key inside it is read.
  origen.usadas.add(campo.nombre)
  const columna = `${origen.alias}.${citar(campo.nombre)}`
  const ultimo = campo.pasos.at(-1)
  if (!ultimo) return { sql: columna, tipo }
  const esJson = tipo === 'json' || tipo === 'jsonb'
  // Numbers pick from a list and texts from an object. The steps `lista`, 0 and `nombre`, the last
  // as text, become `->lista->(0)->>nombre`, with both words passed as values.
  const pasos = campo.pasos.map(({ clave, comoTexto }) => {
    const valor = typeof clave === 'number' ? `(${clave})` : valores.texto(clave)
    return `${comoTexto ? '->>' : '->'}${valor}`
  })
  // Other types go through `to_jsonb` first, so that steps work on them too. The outer parentheses
  // let a cast added by the caller apply to the whole path, not to its last key.
  return {
    sql: `(${esJson ? columna : `to_jsonb(${columna})`}${pasos.join('')})`,
    tipo: ultimo.comoTexto ? 'text' : esJson ? tipo : 'jsonb',
  }
}

/** How a condition on an embedded relation is told: `nulo` when no row was found. Null when there is no such relation. */
type PruebaDeRelacion = (nombre: string) => { readonly nulo: string } | null

export function condicionSql(
  condicion: Condicion,
  origen: Origen,
  valores: Valores,
  relacion: PruebaDeRelacion,
): string {
  if (condicion.tipo === 'grupo') {
    // The parentheses keep an `or` group whole when the caller joins it to others with `and`.
    const partes = condicion.condiciones.map((parte) => condicionSql(parte, origen, valores, relacion))
    return `${condicion.negada ? 'not ' : ''}(${partes.join(` ${condicion.union} `)})`
  }
  const { campo, operacion, negada } = condicion
  // A column wins over a relation of the same name, and a path with steps is always a column.
  // `relacion` is asked only otherwise, because in a read asking also joins the relation and makes
  // it filter.
  const esColumna = campo.pasos.length > 0 || origen.tabla.columnas.has(campo.nombre)
  const embebida = esColumna ? null : relacion(campo.nombre)
  const sql = embebida
    ? pruebaDeRelacion(campo.nombre, embebida.nulo, operacion)
    : operacionSql(expresionDe(campo, origen, valores), operacion, valores)
  // Negating an unknown result leaves it unknown: a row whose column is null matches neither `a =
  // 3` nor `not (a = 3)`.
  return negada ? `not (${sql})` : sql
}

function pruebaDeRelacion(nombre: string, nulo: string, operacion: Operacion): string {
  if (operacion.tipo === 'es' && operacion.valor === 'null') return nulo
  if (operacion.tipo === 'es' && operacion.valor === 'not_null') return `not (${nulo})`
  throw new ErrorRest(400, 'PGRST120', `Bad operator on the '${nombre}' embedded resource`, {
    details: 'Only is null or not is null filters are allowed on embedded resources',
  })
}

/**
 * Their right side is a pattern, hence text whatever the column's type.
 */
const sobrePatrones = new Set(['like', 'ilike', '~', '~*'])

function operacionSql({ sql, tipo }: Expresion, operacion: Operacion, valores: Valores): string {
  switch (operacion.tipo) {
    case 'es':
      // `not_null` becomes `is not null`.
      return `${sql} is ${operacion.valor.replace('_', ' ')}`
    case 'en':
      // The list is one array value, so its length does not change the statement. An empty one
      // matches no row.
      return `${sql} = any(${valores.como(arregloEnTexto(operacion.valores), `${tipo}[]`)})`
    case 'texto': {
      // Without a language both sides use the database's default. A `tsvector` column is taken as
      // stored, and the language then applies to the query alone.
      const idioma = operacion.idioma === null ? '' : `${valores.como(operacion.idioma, 'regconfig')}, `
      const vector = tipo === 'tsvector' ? sql : `to_tsvector(${idioma}${sql})`
      return `${vector} @@ ${operacion.operador}(${idioma}${valores.texto(operacion.valor)})`
    }
    case 'binaria': {
      const { operador, cuantificador, valor } = operacion
      const comparado = sobrePatrones.has(operador) ? 'text' : tipo
      // An asterisk stands for the percent sign, which addresses would have to escape.
      const escrito = operador.endsWith('like') ? valor.replaceAll('*', '%') : valor
      // With a quantifier the value is read as an array, such as `{a%,b%}`, and the operator is
      // tried on its elements.
      return cuantificador === null
        ? `${sql} ${operador} ${valores.como(escrito, comparado)}`
        : `${sql} ${operador} ${cuantificador}(${valores.como(escrito, `${comparado}[]`)})`
    }
  }
}
