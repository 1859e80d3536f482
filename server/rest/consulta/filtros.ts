/*
 * Reads filters, logic groups, sort orders and lists of names into the typed parts of the tree.
 * The readers of a whole parameter open a `Cursor` on its text and demand that it be used up, so
 * leftovers are errors. Lone filters and those inside groups share `leerOperacion`, which is told
 * by a flag where a value stops. `pareceFiltro` uses the same operator tables but looks only at
 * the beginning of the text.
 */
import type { Campo, Condicion, Cuantificador, Operacion, Orden } from './arbol.ts'
import { Cursor, leerCampo, leerNombre, leerValorDeGrupo, leerValorDeLista } from './cursor.ts'

/**
 * The operator in the result comes from this table, not from the caller's text. `is` and `in` are
 * missing because `leerOperacion` handles them before it looks here.
 */
const operadoresBinarios = new Map([
  ['eq', '='],
  ['neq', '<>'],
  ['gt', '>'],
  ['gte', '>='],
  ['lt', '<'],
  ['lte', '<='],
  ['like', 'like'],
  ['ilike', 'ilike'],
  ['match', '~'],
  ['imatch', '~*'],
  ['isdistinct', 'is distinct from'],
  ['cs', '@>'],
  ['cd', '<@'],
  ['ov', '&&'],
  ['sl', '<<'],
  ['sr', '>>'],
  ['nxr', '&<'],
  ['nxl', '&>'],
  ['adj', '-|-'],
])
const admitenCuantificador = new Set(['eq', 'gt', 'gte', 'lt', 'lte', 'like', 'ilike', 'match', 'imatch'])

const busquedasDeTexto = new Map([
  ['fts', 'to_tsquery'],
  ['plfts', 'plainto_tsquery'],
  ['phfts', 'phraseto_tsquery'],
  ['wfts', 'websearch_to_tsquery'],
])

/**
 * The `y` flag is needed because `Cursor.casa` sets `lastIndex` and advances by the length of the
 * match. Without it, a match further on would move the cursor to the wrong place.
 */
const palabra = /[a-z]+/y
const cuantificadorEscrito = /\((any|all)\)/y
const idiomaEscrito = /\(([\p{L}\p{N}_]+)\)/uy
const negacion = /not\./y
/**
 * The lookahead makes the word stand alone, so `is.nullable` fails instead of being read as
 * `null`. Case is ignored, hence the lowering in `leerOperacion`.
 */
const prueba = /(not_null|null|true|false|unknown)(?=$|[,)])/iy

/** `eq.5`, `not.in.(1,2)` …, up to the end of the text, or inside a group up to the next separator. */
function leerOperacion(cursor: Cursor, enGrupo: boolean): { negada: boolean; operacion: Operacion } {
  const negada = cursor.casa(negacion) !== null
  const nombre = cursor.casa(palabra)?.[0] ?? ''
  // A function, because reading moves the cursor: it may be called only once the operator, its
  // brackets and the dot have been taken.
  const valor = () => (enGrupo ? leerValorDeGrupo(cursor) : cursor.resto())

  if (nombre === 'is') {
    cursor.exige('.')
    const leida = cursor.casa(prueba)?.[1] ?? cursor.fallo('expecting null, not_null, true, false or unknown')
    return {
      negada,
      operacion: {
        tipo: 'es',
        valor: leida.toLowerCase() as 'null' | 'not_null' | 'true' | 'false' | 'unknown',
      },
    }
  }
  if (nombre === 'in') {
    cursor.exige('.')
    return { negada, operacion: { tipo: 'en', valores: leerLista(cursor) } }
  }
  const busqueda = busquedasDeTexto.get(nombre)
  if (busqueda) {
    const idioma = cursor.casa(idiomaEscrito)?.[1] ?? null
    cursor.exige('.')
    return { negada, operacion: { tipo: 'texto', operador: busqueda, idioma, valor: valor() } }
  }
  const operador = operadoresBinarios.get(nombre)
  if (!operador) return cursor.fallo('expecting an operator (eq, gt, ...)')
  // For other operators the bracket is left unread, so `neq(any).{1}` fails at the dot demanded
  // below.
  const cuantificador = admitenCuantificador.has(nombre)
    ? ((cursor.casa(cuantificadorEscrito)?.[1] as Cuantificador | undefined) ?? null)
    : null
  cursor.exige('.')
  return { negada, operacion: { tipo: 'binaria', operador, cuantificador, valor: valor() } }
}

function leerLista(cursor: Cursor): string[] {
  cursor.exige('(')
  // Without this, `in.()` would give a list with one empty string instead of an empty list.
  if (cursor.toma(')')) return []
  const valores: string[] = []
  do valores.push(leerValorDeLista(cursor))
  while (cursor.toma(','))
  cursor.exige(')')
  return valores
}

/** Does the value of a parameter look like a filter? Decides between filters and arguments of a function. */
export function pareceFiltro(valor: string): boolean {
  // The optional brackets let `like(any).` and `wfts(spanish).` through. `1.5` has no letters
  // before its dot, and `hola.x` names no operator, so both count as arguments.
  const nombre = /^(?:not\.)?([a-z]+)(?:\([^)]*\))?\./.exec(valor)?.[1]
  return (
    nombre !== undefined &&
    (nombre === 'is' || nombre === 'in' || operadoresBinarios.has(nombre) || busquedasDeTexto.has(nombre))
  )
}

export function leerPrueba(campo: Campo, texto: string): Condicion {
  const cursor = new Cursor(texto, 'filter')
  const { negada, operacion } = leerOperacion(cursor, false)
  // Needed for `is` and `in`, which stop at their own end: in `is.null,x` the `,x` is still unread
  // here.
  cursor.exigeFinal()
  return { tipo: 'prueba', campo, negada, operacion }
}

/** The value of an `or` or `and` parameter: `(a.eq.1,not.and(b.gt.2,c.is.null))`. */
export function leerGrupo(union: 'and' | 'or', negada: boolean, texto: string): Condicion {
  const cursor = new Cursor(texto, 'logic tree')
  const condiciones = leerCondiciones(cursor)
  cursor.exigeFinal()
  return { tipo: 'grupo', union, negada, condiciones }
}

/**
 * The lookahead for `(` leaves `or` and `and` usable as column names: `or.eq.1` tests a column
 * called `or`.
 */
const grupoAnidado = /(not\.)?(and|or)(?=\()/y

function leerCondiciones(cursor: Cursor): Condicion[] {
  // The nesting is counted in the shared cursor, which refuses to go past its limit and so bounds
  // the recursion too. Each `abre` needs its `cierra`.
  cursor.abre()
  const condiciones: Condicion[] = []
  do {
    const grupo = cursor.casa(grupoAnidado)
    if (grupo) {
      condiciones.push({
        tipo: 'grupo',
        union: grupo[2] === 'or' ? 'or' : 'and',
        negada: grupo[1] !== undefined,
        condiciones: leerCondiciones(cursor),
      })
      // In a `do` loop `continue` jumps to the condition, so the comma after a nested group is
      // still taken.
      continue
    }
    const campo = leerCampo(cursor)
    cursor.exige('.')
    // For a single condition the `not.` follows the column, as in `c.not.is.null`, and is read by
    // `leerOperacion`; a group carries it in front.
    condiciones.push({ tipo: 'prueba', campo, ...leerOperacion(cursor, true) })
  } while (cursor.toma(','))
  cursor.cierra()
  return condiciones
}

const direccion = /\.(asc|desc)/y
const nulosEscritos = /\.nulls(first|last)/y

export function leerOrden(texto: string): Orden[] {
  const cursor = new Cursor(texto, 'order')
  const orden: Orden[] = []
  do {
    let campo = leerCampo(cursor)
    let relacion: string | null = null
    // `t(b).desc` orders by column `b` of the relation `t`, so the name read first turns out to be
    // the relation.
    if (campo.pasos.length === 0 && cursor.toma('(')) {
      relacion = campo.nombre
      campo = leerCampo(cursor)
      cursor.exige(')')
    }
    // The direction has to come before the nulls: `b.nullslast.desc` leaves `.desc` unread and
    // fails at the end. Without a direction the order is ascending.
    const descendente = cursor.casa(direccion)?.[1] === 'desc'
    const nulos = (cursor.casa(nulosEscritos)?.[1] as 'first' | 'last' | undefined) ?? null
    orden.push({ relacion, campo, descendente, nulos })
  } while (cursor.toma(','))
  cursor.exigeFinal()
  return orden
}

/** Names separated by commas: the parameters `columns` and `on_conflict`. */
export function leerNombres(texto: string, que: string): string[] {
  const cursor = new Cursor(texto, que)
  const nombres: string[] = []
  // A name is read before any comma is looked for, so an empty text and a trailing comma, as in
  // `a,`, both fail.
  do nombres.push(leerNombre(cursor))
  while (cursor.toma(','))
  cursor.exigeFinal()
  return nombres
}
