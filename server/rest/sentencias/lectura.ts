import { citar } from '../../database/citar.ts'
import type { Catalogo, Tabla } from '../catalogo/catalogo.ts'
import { buscarCamino, type Camino } from '../catalogo/relaciones.ts'
import type { Campo, Condicion, Elemento, Lectura, Relacion } from '../consulta/arbol.ts'
import { ErrorRest } from '../errores.ts'
import { condicionSql, expresionDe, type Origen } from './expresiones.ts'
import { publico, type Valores } from './valores.ts'

/** The parts of one level's query, for the caller to put together. */
export interface Nivel {
  readonly columnas: string
  /** What the columns are called in the answer. */
  readonly nombres: readonly string[]
  readonly desde: string
  /** `desde` without the relations that do not change which rows there are: enough to count them. */
  readonly desdeContable: string
  readonly orden: string
  readonly pagina: string
}

/** Where a level's rows come from, and what ties them to the level above. */
interface Fuente extends Origen {
  readonly desde: string
  readonly enlace: readonly string[]
  /** The tables of the levels above. */
  readonly arriba: readonly Tabla[]
}

interface Union {
  readonly sql: string
  readonly alias: string
  readonly camino: Camino
  readonly nombres: readonly string[]
  filtra: boolean
}

/** All columns of the row `f`. The bare `f` would mean a column, if a caller has called one so. */
export const filaEntera = 'f.*'

/** A column beside those of a joined relation, null when the relation found no row. No other column has such a name. */
const marca = '"·"'

/** Turns the tree of a request into SQL, checking every name against the catalogue. */
export class CompiladorDeLectura {
  readonly #catalogo: Catalogo
  readonly #valores: Valores
  readonly #escribe: boolean
  #cuenta = 0
  #segunValores = false

  /** `escribe`: what is read is the answer to a write. */
  constructor(catalogo: Catalogo, valores: Valores, { escribe = false } = {}) {
    this.#catalogo = catalogo
    this.#valores = valores
    this.#escribe = escribe
  }

  /**
   * Has any level a limit or a list? Whether the first rows are found soon, and which index holds those of the list,
   * depends on the values that are looked for.
   */
  get segunValores(): boolean {
    return this.#segunValores
  }

  /** The stored rows of a table. */
  tabla(tabla: Tabla): Fuente {
    const alias = this.#alias('t')
    const desde = `${publico(tabla.nombre)} as ${alias}`
    return { tabla, alias, usadas: new Set(), desde, enlace: [], arriba: [] }
  }

  /** Rows that an earlier part of the statement gives back under a name. */
  parte(tabla: Tabla, nombre: string): Fuente {
    const alias = this.#alias('t')
    return {
      tabla,
      alias,
      usadas: new Set(),
      desde: `${nombre} as ${alias}`,
      enlace: [],
      arriba: [],
    }
  }

  /** `soloCuenta`: only the rows' number is wanted, so relations that do not filter are left out. */
  nivel(lectura: Lectura, fuente: Fuente, soloCuenta = false): Nivel {
    this.#segunValores ||= lectura.limite !== null || lectura.condiciones.some(tieneLista)
    const uniones = new Map<Relacion, Union>()
    const unir = (relacion: Relacion): Union => {
      const union = uniones.get(relacion) ?? this.#unir(relacion, fuente)
      uniones.set(relacion, union)
      return union
    }
    const relaciones = lectura.elementos.filter((elemento) => elemento.tipo === 'relacion')
    for (const relacion of relaciones) if (!soloCuenta || relacion.obligatoria) unir(relacion)

    const condiciones = lectura.condiciones.map((condicion) =>
      condicionSql(condicion, fuente, this.#valores, (nombre) => {
        const relacion = relaciones.find((una) => una.alias === nombre || una.nombre === nombre)
        if (!relacion) return null
        const union = unir(relacion)
        union.filtra = true
        return { nulo: `${union.alias}.${marca} is null` }
      }),
    )
    const salidas = soloCuenta ? [] : lectura.elementos.flatMap((uno) => this.#salidas(uno, fuente, unir))
    const donde = [...fuente.enlace, ...condiciones]
    const desde = (unidas: readonly Union[]) =>
      [
        `from ${fuente.desde}`,
        ...unidas.map((union) => union.sql),
        ...(donde.length > 0 ? [`where ${donde.join(' and ')}`] : []),
      ].join(' ')
    const todas = [...uniones.values()]
    return {
      columnas: salidas.map((salida) => salida.sql).join(', '),
      nombres: salidas.flatMap((salida) => salida.nombres),
      desde: desde(todas),
      desdeContable: desde(todas.filter((union) => union.filtra)),
      orden: soloCuenta ? '' : this.#orden(lectura, fuente, relaciones),
      pagina: `${lectura.limite === null ? '' : ` limit ${lectura.limite}`}${lectura.salto ? ` offset ${lectura.salto}` : ''}`,
    }
  }

  #alias(letra: string): string {
    return `${letra}${this.#cuenta++}`
  }

  #salidas(
    elemento: Elemento,
    origen: Origen,
    unir: (relacion: Relacion) => Union,
  ): { sql: string; nombres: readonly string[] }[] {
    switch (elemento.tipo) {
      case 'todo': {
        const nombres = [...origen.tabla.columnas.keys()]
        for (const nombre of nombres) origen.usadas.add(nombre)
        return [{ sql: `${origen.alias}.*`, nombres }]
      }
      case 'campo': {
        const nombre = elemento.alias ?? nombreDe(elemento.campo)
        return [{ sql: `${this.#campo(elemento, origen)} as ${citar(nombre)}`, nombres: [nombre] }]
      }
      case 'relacion': {
        const { alias, camino, nombres } = unir(elemento)
        if (nombres.length === 0) return []
        const columna = (nombre: string) =>
          camino.aUno ? `${alias}.${nombre}` : `coalesce(${alias}.${nombre}, '[]')`
        if (elemento.esparcida) {
          return nombres.map((nombre) => ({
            sql: `${columna(citar(nombre))} as ${citar(nombre)}`,
            nombres: [nombre],
          }))
        }
        const nombre = elemento.alias ?? elemento.nombre
        return [{ sql: `${columna(marca)} as ${citar(nombre)}`, nombres: [nombre] }]
      }
    }
  }

  #campo(elemento: Extract<Elemento, { tipo: 'campo' }>, origen: Origen): string {
    if (esCuenta(elemento, origen.tabla)) return 'count(*)'
    const { campo, conversion } = elemento
    const { sql } = expresionDe(campo, origen, this.#valores)
    if (conversion === null) return sql
    const tipo = this.#catalogo.tipos.get(conversion)
    if (!tipo) throw new ErrorRest(400, '42704', `type "${conversion}" does not exist`)
    return `${sql}::${tipo}`
  }

  #unir(relacion: Relacion, origen: Fuente): Union {
    const camino = buscarCamino(this.#catalogo, origen.tabla, relacion.nombre, relacion.pista)
    if (!camino.aUno && origen.arriba.includes(camino.destino)) {
      throw new ErrorRest(
        400,
        'PGRST100',
        `'${relacion.nombre}' would repeat the rows that it is embedded in`,
        {
          details: 'Every product with all products of its category is more than any memory holds.',
        },
      )
    }
    if (!camino.aUno && this.#escribe) {
      throw new ErrorRest(400, 'PGRST100', `'${relacion.nombre}' cannot be read back with what is written`, {
        details:
          'Everybody else waits for the written rows until the answer is put together: read it afterwards.',
      })
    }
    const { columnas, nombres, desde, orden, pagina } = this.nivel(
      relacion.lectura,
      this.#fuente(camino, origen),
    )
    const alias = this.#alias('r')
    // A single partner needs no order, and without one the planner may start from that side.
    const filas = `(select ${columnas} ${desde}${camino.aUno ? '' : orden + pagina}) f`
    const sql = `(select ${agrupar(relacion, camino, nombres)} from ${filas}) ${alias}`
    return {
      sql: relacion.obligatoria
        ? `join lateral ${sql} on ${alias}.${marca} is not null`
        : `left join lateral ${sql} on true`,
      alias,
      camino,
      nombres,
      filtra: relacion.obligatoria,
    }
  }

  /** The partners of a row, by the way that the catalogue knows. */
  #fuente({ destino, union }: Camino, origen: Fuente): Fuente {
    const alla = { ...this.tabla(destino), arriba: [...origen.arriba, origen.tabla] }
    if (union.tipo === 'directa') {
      for (const [aqui] of union.pares) origen.usadas.add(aqui)
      return { ...alla, enlace: igualar(union.pares, origen.alias, alla.alias) }
    }
    const medio = this.#alias('m')
    for (const [aqui] of union.entrada) origen.usadas.add(aqui)
    return {
      ...alla,
      desde: `${publico(union.tabla)} as ${medio} join ${alla.desde} on ${igualar(union.salida, medio, alla.alias).join(' and ')}`,
      enlace: igualar(union.entrada, origen.alias, medio),
    }
  }

  #orden(lectura: Lectura, origen: Fuente, relaciones: readonly Relacion[]): string {
    if (lectura.orden.length === 0) return ''
    const partes = lectura.orden.map(({ relacion, campo, descendente, nulos }) => {
      const sql =
        relacion === null
          ? expresionDe(campo, origen, this.#valores).sql
          : this.#campoDeRelacion(relacion, campo, origen, relaciones)
      return `${sql}${descendente ? ' desc' : ''}${nulos ? ` nulls ${nulos}` : ''}`
    })
    return ` order by ${partes.join(', ')}`
  }

  #campoDeRelacion(nombre: string, campo: Campo, origen: Fuente, relaciones: readonly Relacion[]): string {
    const relacion = relaciones.find((una) => una.alias === nombre || una.nombre === nombre)
    if (!relacion) {
      throw new ErrorRest(400, 'PGRST108', `'${nombre}' is not an embedded resource in this request`, {
        hint: `Verify that '${nombre}' is included in the 'select' query parameter.`,
      })
    }
    const camino = buscarCamino(this.#catalogo, origen.tabla, relacion.nombre, relacion.pista)
    if (!camino.aUno) {
      throw new ErrorRest(400, 'PGRST118', `A related order on '${nombre}' is not possible`, {
        details: `'${origen.tabla.nombre}' and '${nombre}' do not form a many-to-one or one-to-one relationship`,
      })
    }
    const fuente = this.#fuente(camino, origen)
    const { sql } = expresionDe(campo, fuente, this.#valores)
    return `(select ${sql} from ${fuente.desde} where ${fuente.enlace.join(' and ')})`
  }
}

const tieneLista = (condicion: Condicion): boolean =>
  condicion.tipo === 'grupo' ? condicion.condiciones.some(tieneLista) : condicion.operacion.tipo === 'en'

/** `select=count` and `items(count)` count the rows of their level. */
function esCuenta(elemento: Elemento, tabla: Tabla): boolean {
  return elemento.tipo === 'campo' && elemento.campo.nombre === 'count' && !tabla.columnas.has('count')
}

/** Makes of a relation's rows what the level above shows: an object, a list, or columns of its own. */
function agrupar({ esparcida }: Relacion, { aUno }: Camino, nombres: readonly string[]): string {
  if (!esparcida) return `${aUno ? 'row_to_json' : 'json_agg'}(${filaEntera}) as ${marca}`
  const columnas = nombres.map(citar)
  return aUno
    ? [...columnas.map((nombre) => `f.${nombre}`), `true as ${marca}`].join(', ')
    : [
        ...columnas.map((nombre) => `json_agg(f.${nombre}) as ${nombre}`),
        `nullif(count(*), 0) as ${marca}`,
      ].join(', ')
}

function igualar(pares: readonly (readonly [string, string])[], aqui: string, alla: string): string[] {
  return pares.map(([una, otra]) => `${alla}.${citar(otra)} = ${aqui}.${citar(una)}`)
}

/** A JSON value is called by the last key that is a word. */
function nombreDe({ nombre, pasos }: Campo): string {
  return pasos.findLast((paso) => typeof paso.clave === 'string')?.clave.toString() ?? nombre
}
