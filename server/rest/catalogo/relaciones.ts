/*
 * Works out how foreign keys lead from one table to another, so that rows of the second can be
 * embedded in rows of the first. `buscarCamino` lists the ways out of the table, keeps those that
 * the name and hint fit, and demands exactly one; none or several end in an error that tells the
 * caller what was looked for or what to choose. The ways are built once per table object, from
 * direct keys in both directions and from join tables. In their column pairs the side nearer to
 * the starting table comes first.
 */
import { ErrorRest } from '../errores.ts'
import type { Catalogo, Llave, Tabla } from './catalogo.ts'

type Pares = readonly (readonly [aqui: string, alla: string])[]

/** A way from the rows of one table to rows of another. */
export interface Camino {
  readonly destino: Tabla
  /** Does a row have at most one partner? Then the answer holds an object, not a list. */
  readonly aUno: boolean
  readonly union:
    | {
        readonly tipo: 'directa'
        readonly llave: Llave
        readonly pares: Pares
        /** Whether the foreign key stands on this side. */
        readonly deIda: boolean
      }
    | {
        readonly tipo: 'intermedia'
        readonly tabla: string
        /**
         * The order matters: first the key that points at the starting table, then the one that
         * points at the destination. Both keys stand in `tabla`.
         */
        readonly llaves: readonly [Llave, Llave]
        /** From this side to the join table, and from there to the other side. */
        readonly entrada: Pares
        readonly salida: Pares
      }
}

/** Finds the way that `nombre!pista` means from a table, or says why there is none or no single one. */
export function buscarCamino(
  catalogo: Catalogo,
  origen: Tabla,
  nombre: string,
  pista: string | null,
): Camino {
  // An equal name is not enough: the table has to be the very object that the catalogue holds. Any
  // other gets no ways and ends in the PGRST200 error.
  const conocida = catalogo.tablas.get(origen.nombre) === origen
  const caminos = conocida
    ? caminosDesde(catalogo, origen).filter((camino) => responde(camino, origen, nombre, pista))
    : []
  const [camino, otro] = caminos
  if (!camino) throw sinCamino(origen.nombre, nombre, pista)
  if (otro) throw variosCaminos(origen.nombre, nombre, caminos)
  return camino
}

function responde({ union, destino }: Camino, origen: Tabla, nombre: string, pista: string | null): boolean {
  if (union.tipo === 'intermedia') {
    return destino.nombre === nombre && (pista === null || pista === union.tabla)
  }
  const { llave, pares, deIda } = union
  const columnas = pares.length === 1 ? pares[0] : undefined
  // Without a hint, a key of one column can be named by that column: a key on `cliente_id` answers
  // to `cliente_id`. A key of several columns leaves `columnas` undefined, so no column stands for
  // it.
  if (pista === null && deIda && columnas?.[0] === nombre) return true
  // Within one table a key leads both ways: its column's name means the one row it points at, every other name
  // the rows that point here.
  if (deIda && destino === origen) return false
  if (pista === null) return destino.nombre === nombre || llave.nombre === nombre
  // The single pair holds the columns of both ends, so the hint may be the column on either side.
  return destino.nombre === nombre && (llave.nombre === pista || columnas?.includes(pista) === true)
}

/**
 * Keyed by the table object, so an entry can go when its table does, and a catalogue made of new
 * table objects starts afresh. One table object must not serve two catalogues with different keys.
 */
const guardados = new WeakMap<Tabla, readonly Camino[]>()

function caminosDesde(catalogo: Catalogo, origen: Tabla): readonly Camino[] {
  const guardado = guardados.get(origen)
  if (guardado) return guardado
  // Spread into an array because a generator can be walked only once, while the stored list is
  // filtered again at each call.
  const caminos = [...directos(catalogo, origen), ...intermedios(catalogo, origen)]
  guardados.set(origen, caminos)
  return caminos
}

function* directos({ llaves, tablas }: Catalogo, origen: Tabla): Generator<Camino> {
  for (const llave of llaves) {
    const pares = paresDe(llave)
    const destino = tablas.get(llave.destino)
    const duena = tablas.get(llave.tabla)
    if (llave.tabla === origen.nombre && destino) {
      yield { destino, aUno: true, union: { tipo: 'directa', llave, pares, deIda: true } }
    }
    // A second `if`, not an `else`: a key from a table to itself has to yield both directions.
    if (llave.destino === origen.nombre && duena) {
      yield {
        destino: duena,
        aUno: llave.unica,
        union: { tipo: 'directa', llave, pares: alReves(pares), deIda: false },
      }
    }
  }
}

/** A table whose primary key holds two foreign keys joins the tables that they point at. */
function* intermedios({ llaves, tablas }: Catalogo, origen: Tabla): Generator<Camino> {
  for (const entrada of llaves) {
    if (entrada.destino !== origen.nombre) continue
    const clave = new Set(tablas.get(entrada.tabla)?.clavePrimaria)
    for (const salida of llaves) {
      const destino = tablas.get(salida.destino)
      // Both keys must lie wholly inside the primary key. A key (a, b) with foreign keys on a and
      // on b passes; a table with its own `id` as primary key does not. Further columns in the
      // primary key do no harm.
      const une = [...entrada.columnas, ...salida.columnas].every((columna) => clave.has(columna))
      // Pairing a key with itself would only lead back to the starting table, so that case is
      // skipped.
      if (salida === entrada || salida.tabla !== entrada.tabla || !destino || !une) continue
      yield {
        destino,
        aUno: false,
        union: {
          tipo: 'intermedia',
          tabla: entrada.tabla,
          llaves: [entrada, salida],
          entrada: alReves(paresDe(entrada)),
          salida: paresDe(salida),
        },
      }
    }
  }
}

/**
 * Columns are matched by position, so both lists of the key must be in the same order.
 */
const paresDe = (llave: Llave): Pares =>
  llave.columnas.map((columna, lugar) => [columna, llave.columnasDestino[lugar] ?? ''])

const alReves = (pares: Pares): Pares => pares.map(([aqui, alla]) => [alla, aqui])

function sinCamino(origen: string, nombre: string, pista: string | null): ErrorRest {
  const conPista = pista === null ? '' : ` using the hint '${pista}'`
  return new ErrorRest(
    400,
    'PGRST200',
    `Could not find a relationship between '${origen}' and '${nombre}' in the schema cache`,
    {
      details: `Searched for a foreign key relationship between '${origen}' and '${nombre}'${conPista} in the schema 'public', but no matches were found.`,
    },
  )
}

function variosCaminos(origen: string, nombre: string, caminos: readonly Camino[]): ErrorRest {
  // Each option is written as `name!hint`, with the key's name for a direct way and the join
  // table's name otherwise.
  const opciones = caminos.map(({ destino, union }) =>
    union.tipo === 'directa' ? `${destino.nombre}!${union.llave.nombre}` : `${destino.nombre}!${union.tabla}`,
  )
  return new ErrorRest(
    300,
    'PGRST201',
    `Could not embed because more than one relationship was found for '${origen}' and '${nombre}'`,
    {
      details: caminos.map((camino) => ({
        cardinality: cardinalidad(camino),
        embedding: `${origen} with ${camino.destino.nombre}`,
        relationship: descripcion(camino),
      })),
      hint: `Try changing '${nombre}' to one of the following: ${opciones.map((opcion) => `'${opcion}'`).join(', ')}. Find the desired relationship in the 'details' key.`,
    },
  )
}

function cardinalidad({ union }: Camino): string {
  if (union.tipo === 'intermedia') return 'many-to-many'
  // Uniqueness is tested before direction, because a unique key is one-to-one from either side.
  if (union.llave.unica) return 'one-to-one'
  return union.deIda ? 'many-to-one' : 'one-to-many'
}

function descripcion({ union }: Camino): string {
  // The table that owns the key comes first here, whichever way the path runs.
  const lados = (llave: Llave) =>
    `${llave.tabla}(${llave.columnas.join(', ')}) and ${llave.destino}(${llave.columnasDestino.join(', ')})`
  if (union.tipo === 'directa') return `${union.llave.nombre} using ${lados(union.llave)}`
  const [entrada, salida] = union.llaves
  return `${union.tabla} using ${entrada.nombre}(${entrada.columnas.join(', ')}) and ${salida.nombre}(${salida.columnas.join(', ')})`
}
