/*
 * Writes the insert, update or delete of a request as SQL text. Names from the caller are looked
 * up in the table's catalogue entry and quoted, while the rows travel as one JSON value that the
 * database unpacks by the column types found there. `escrituraSql` picks the form and puts the
 * pieces of the other functions together. `usadas` has to be filled before the call, since the
 * returning list is made from it at once.
 */
import { citar } from '../../database/citar.ts'
import type { Columna, Tabla } from '../catalogo/catalogo.ts'
import type { Condicion } from '../consulta/arbol.ts'
import { ErrorRest } from '../errores.ts'
import { condicionSql, type Origen } from './expresiones.ts'
import { publico, type Valores } from './valores.ts'

/** What a request writes, and how. */
export type Escritura =
  | {
      readonly tipo: 'insertar'
      readonly filas: Filas
      /**
       * Null leaves a repeated key to fail in the database; `ignorar` keeps the stored row and
       * `fundir` writes over it.
       */
      readonly repetidas: 'fundir' | 'ignorar' | null
      /**
       * Null stands for the table's primary key.
       */
      readonly conflicto: readonly string[] | null
      /** Fields that a row lacks take the column's default, not null. */
      readonly conDefectos: boolean
    }
  | { readonly tipo: 'actualizar'; readonly filas: Filas; readonly condiciones: readonly Condicion[] }
  | { readonly tipo: 'borrar'; readonly condiciones: readonly Condicion[] }

interface Filas {
  /** A JSON list of objects, as it came. */
  readonly json: string
  /**
   * Only these are taken from the objects: a key that is not listed is passed over.
   */
  readonly columnas: readonly string[]
}

/** The writing part of the statement. It returns the columns that the answer uses, and no others. */
export function escrituraSql(
  escritura: Escritura,
  tabla: Tabla,
  usadas: Set<string>,
  valores: Valores,
): string {
  // A set of its own, so that columns named only in conditions do not end up among the returned
  // ones.
  const destino: Origen = { tabla, alias: 'w', usadas: new Set() }
  // Walks the table's columns rather than `usadas`: the order is the table's, and names that it
  // lacks drop out. With none left, `returning 1` still gives one row for each row written.
  const leidas = [...tabla.columnas.keys()].filter((nombre) => usadas.has(nombre))
  const salida = leidas.length > 0 ? leidas.map((nombre) => `w.${citar(nombre)}`).join(', ') : '1'
  const nombre = `${publico(tabla.nombre)} as w`

  switch (escritura.tipo) {
    case 'insertar':
      return `insert into ${nombre} ${insercion(escritura, tabla, valores)} returning ${salida}`
    case 'actualizar': {
      const columnas = escritura.filas.columnas.map((columna) => columnaEscrita(tabla, columna))
      // `set` cannot stand empty. This gives the same output columns and no rows, so whatever
      // reads the result needs no special case.
      if (columnas.length === 0) return `select ${salida} from ${nombre} where false`
      const cambios = columnas.map((columna) => `${citar(columna.nombre)} = v.${citar(columna.nombre)}`)
      // Only the first object supplies values: more would pair each stored row with several
      // candidates. An empty list gives no `v`, and nothing is changed.
      return `update ${nombre} set ${cambios.join(', ')}
        from (select * from ${registros(escritura.filas.json, columnas, valores)} limit 1) v
        where ${condicionesDe(escritura.condiciones, destino, valores, 'UPDATE')} returning ${salida}`
    }
    case 'borrar':
      return `delete from ${nombre}
        where ${condicionesDe(escritura.condiciones, destino, valores, 'DELETE')} returning ${salida}`
  }
}

function insercion(
  escritura: Extract<Escritura, { tipo: 'insertar' }>,
  tabla: Tabla,
  valores: Valores,
): string {
  const { filas, conDefectos } = escritura
  const columnas = filas.columnas.map((columna) => columnaEscrita(tabla, columna))
  // One row of defaults for each element: `[{},{}]` inserts two.
  if (columnas.length === 0) return `select from json_array_elements(${valores.como(filas.json, 'json')})`
  const nombres = columnas.map((columna) => citar(columna.nombre)).join(', ')
  // The first form keeps each object as `e.fila` beside its typed columns, because the columns
  // alone cannot tell a missing key from a null.
  const origen = conDefectos
    ? `select ${columnas.map((columna) => valorODefecto(columna, valores)).join(', ')}
       from json_array_elements(${valores.como(filas.json, 'json')}) as e (fila)
       cross join lateral json_to_record(e.fila) as v (${definiciones(columnas)})`
    : `select ${nombres} from ${registros(filas.json, columnas, valores)}`
  return `(${nombres}) ${origen}${siSeRepiten(escritura, tabla, columnas)}`
}

function siSeRepiten(
  { repetidas, conflicto }: Extract<Escritura, { tipo: 'insertar' }>,
  tabla: Tabla,
  columnas: readonly Columna[],
): string {
  const claves = conflicto ?? tabla.clavePrimaria
  // An empty `conflicto` does not fall back to the primary key. Without keys to compare, the
  // insert stays a plain one.
  if (repetidas === null || claves.length === 0) return ''
  const objetivo = claves.map((clave) => citar(columnaEscrita(tabla, clave).nombre)).join(', ')
  if (repetidas === 'ignorar') return ` on conflict (${objetivo}) do nothing`
  // Columns that the request does not name keep their stored values: with `id` and `precio` sent,
  // a row's `nombre` survives.
  const cambios = columnas.map(({ nombre }) => `${citar(nombre)} = excluded.${citar(nombre)}`)
  return ` on conflict (${objetivo}) do update set ${cambios.join(', ')}`
}

function valorODefecto({ nombre, defecto }: Columna, valores: Valores): string {
  const valor = `v.${citar(nombre)}`
  // `->` gives an SQL null only when the key is absent. So `{}` takes the default, while
  // `{"a":null}` gives a JSON null and writes null.
  return defecto === null
    ? valor
    : `case when e.fila -> ${valores.texto(nombre)} is null then ${defecto} else ${valor} end`
}

/** An update or a deletion that names no rows would take them all; the hosted service refuses it. */
function condicionesDe(
  condiciones: readonly Condicion[],
  destino: Origen,
  valores: Valores,
  orden: 'UPDATE' | 'DELETE',
): string {
  if (condiciones.length === 0) throw new ErrorRest(400, '21000', `${orden} requires a WHERE clause`)
  // A write has no embedded relations, so a name that is no column ends in the unknown column
  // error.
  return condiciones.map((condicion) => condicionSql(condicion, destino, valores, () => null)).join(' and ')
}

/**
 * The `ErrorRest` matters beyond its message: thrown while planning, it makes `planear` in rest.ts
 * look for a newer catalogue and try once more.
 */
function columnaEscrita(tabla: Tabla, nombre: string): Columna {
  const columna = tabla.columnas.get(nombre)
  if (columna) return columna
  throw new ErrorRest(
    400,
    'PGRST204',
    `Could not find the '${nombre}' column of '${tabla.nombre}' in the schema cache`,
  )
}

/**
 * JSON records have no types of their own, so the database needs a list such as `id integer,
 * nombre text`.
 */
const definiciones = (columnas: readonly Columna[]): string =>
  columnas.map(({ nombre, tipo }) => `${citar(nombre)} ${tipo}`).join(', ')

/**
 * A listed column that an object lacks comes out as null.
 */
const registros = (json: string, columnas: readonly Columna[], valores: Valores): string =>
  `json_to_recordset(${valores.como(json, 'json')}) as v (${definiciones(columnas)})`
