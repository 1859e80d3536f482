/*
 * Turns a request into a plan: one statement, the settings of its transaction, and a function that
 * makes the answer from the result. Reads, writes and function calls each have their own planner,
 * and all three compile what is to be read with CompiladorDeLectura and close the statement with
 * cerrar. A write or call becomes a named part of the statement, from which the rows of the answer
 * are then read. Planning runs nothing: unknown tables and unusable bodies are refused here,
 * before there is a statement to run.
 */
import type { Catalogo, Tabla } from './catalogo/catalogo.ts'
import { elegirFuncion } from './catalogo/funciones.ts'
import type { Elemento, Lectura } from './consulta/arbol.ts'
import type { Consulta } from './consulta/consulta.ts'
import { ErrorRest } from './errores.ts'
import { type Cuerpo, clavesDe, filasDe, type Preferencias } from './peticion.ts'
import { type Contestacion, darForma, rangoDeLectura, responder } from './respuesta.ts'
import { type Escritura, escrituraSql } from './sentencias/escritura.ts'
import { CompiladorDeLectura } from './sentencias/lectura.ts'
import { llamadaSql } from './sentencias/llamada.ts'
import { cerrar, type Resultado, type Sentencia } from './sentencias/sentencia.ts'
import { Valores } from './sentencias/valores.ts'

/** A request, read but not yet checked against the catalogue. */
export interface Peticion {
  readonly metodo: string
  /** The table or function that it names. */
  readonly nombre: string
  readonly consulta: Consulta
  readonly preferencias: Preferencias
  /**
   * Null when none was sent. Inserts and updates then refuse the request, while a function call
   * takes its arguments from the query instead.
   */
  readonly cuerpo: Cuerpo | null
  /** The most bytes that the answer may have. */
  readonly largoMaximo: number
}

export interface Plan {
  readonly sentencia: Sentencia
  /** Settings of the transaction, made before the statement runs. */
  readonly ajustes: string
  /**
   * Called with the result once the statement has run. It can still throw, for instance when the
   * offset lies behind the last row.
   */
  responder(resultado: Resultado): Contestacion
}

/**
 * The name of the part that writes or calls. The reading level and the text given as antes must
 * both use it, or the level would read from a part that does not exist.
 */
const parte = 'fuente'

/**
 * Has the database plan for the very values: with a limit or a list, a plan that serves all values reads half a table for
 * some of them. Other reads keep their plans, because planning takes longer than most of them.
 */
const ajustesDePlan = ({ segunValores }: CompiladorDeLectura): string =>
  segunValores ? 'set local plan_cache_mode = force_custom_plan;' : ''

export function planearLectura(catalogo: Catalogo, peticion: Peticion): Plan {
  const { nombre, metodo, consulta, preferencias, largoMaximo } = peticion
  const { formato, contar } = preferencias
  // The compiler and cerrar get the same object, so that the values gathered while compiling
  // belong to the statement that is closed.
  const valores = new Valores()
  const compilador = new CompiladorDeLectura(catalogo, valores)
  // HEAD has no body, so no format is asked for; the result then serves for the status and the
  // content-range.
  const soloCuenta = metodo === 'HEAD'
  const nivel = compilador.nivel(consulta.lectura, compilador.tabla(tablaDe(catalogo, nombre)), soloCuenta)
  return {
    sentencia: cerrar(valores, {
      nivel,
      formato: soloCuenta ? null : formato,
      conTotal: contar,
      largoMaximo,
    }),
    ajustes: ajustesDePlan(compilador),
    responder(resultado) {
      // With a count, two rows out of three from offset 0 give 206 and 0-1/3. An offset of 50
      // would throw 416 here.
      const { estado, rango } = rangoDeLectura(resultado, consulta.lectura.salto, contar)
      const cuerpo = darForma(resultado.cuerpo, formato, nivel.nombres)
      return responder({ estado, cuerpo, formato, cabeceras: { 'content-range': rango } }, resultado)
    },
  }
}

export function planearEscritura(catalogo: Catalogo, peticion: Peticion): Plan {
  const { nombre, metodo, preferencias, largoMaximo } = peticion
  const { formato, contar, devolver } = preferencias
  const tabla = tablaDe(catalogo, nombre)
  const valores = new Valores()
  const compilador = new CompiladorDeLectura(catalogo, valores, { escribe: true })
  const fuente = compilador.parte(tabla, parte)
  // A caller who wants only the headers still needs rows read back, because the location is made
  // from the key of the new row.
  const conFilas = devolver === 'representation' || devolver === 'headers-only'
  const nivel = compilador.nivel(conFilas ? loEscrito(peticion, tabla) : sinNada, fuente, !conFilas)
  // Comes after the level has been compiled from fuente, whose usadas goes into the write.
  const escrito = escrituraSql(escrituraDe(peticion), tabla, fuente.usadas, valores)
  return {
    sentencia: cerrar(valores, {
      antes: `${parte} as (${escrito})`,
      nivel,
      formato: conFilas ? formato : null,
      ...(conFilas ? { contadas: parte } : {}),
      conTotal: false,
      largoMaximo,
    }),
    ajustes: ajustesDePlan(compilador),
    responder(resultado) {
      const cabeceras: Record<string, string> = { 'content-range': `*/${contar ? resultado.filas : '*'}` }
      const creado = metodo === 'POST'
      // Without rows in the answer an insert gives 201 and other writes 204; with them it is 201
      // or 200.
      if (devolver !== 'representation') {
        const lugar = creado && devolver === 'headers-only' ? lugarDe(nombre, resultado) : null
        if (lugar) cabeceras.location = lugar
        return responder({ estado: creado ? 201 : 204, cuerpo: null, formato, cabeceras }, resultado)
      }
      const cuerpo = darForma(resultado.cuerpo, formato, nivel.nombres)
      return responder({ estado: creado ? 201 : 200, cuerpo, formato, cabeceras }, resultado)
    },
  }
}

const sinNada: Lectura = { elementos: [], condiciones: [], orden: [], limite: null, salto: 0 }

/** Reads what was written, without the conditions: those chose the rows to write. */
function loEscrito({ consulta, preferencias }: Peticion, tabla: Tabla): Lectura {
  // An update from nuevo to usado, filtered by nuevo, would find none of its own rows if the
  // conditions were applied again. Order, limit and offset stay.
  const lectura = { ...consulta.lectura, condiciones: [] }
  return preferencias.devolver === 'headers-only'
    ? { ...lectura, elementos: tabla.clavePrimaria.map(columnaSola) }
    : lectura
}

function escrituraDe({ metodo, consulta, preferencias, cuerpo }: Peticion): Escritura {
  const { condiciones } = consulta.lectura
  // Stands before the check of the body, since a deletion needs none.
  if (metodo === 'DELETE') return { tipo: 'borrar', condiciones }
  if (!cuerpo) throw new ErrorRest(400, 'PGRST102', 'Empty or invalid json')
  // Columns named in the query win over the keys of the body, and only then may the rows differ in
  // their keys.
  const filas = filasDe(cuerpo, consulta.columnas)
  if (metodo === 'PATCH') return { tipo: 'actualizar', filas, condiciones }
  // Any method other than DELETE and PATCH ends up here as an insert, which takes no conditions.
  const { repetidas, conDefectos } = preferencias
  return { tipo: 'insertar', filas, repetidas, conflicto: consulta.conflicto, conDefectos }
}

export function planearLlamada(catalogo: Catalogo, peticion: Peticion): Plan {
  const { nombre, metodo, consulta, cuerpo, preferencias, largoMaximo } = peticion
  const { contar } = preferencias
  // The argument names take part in choosing the function. A body that is a list, or a bare value,
  // has no names and gives null.
  const claves = cuerpo ? clavesDe(cuerpo) : [...consulta.argumentos.keys()]
  const llamada = elegirFuncion(catalogo, nombre, claves)
  const { tipo, conjunto, tabla } = llamada.funcion.devuelve
  if (!conjunto) exigirRespuestaEntera(peticion)
  const valores = new Valores()
  const compilador = new CompiladorDeLectura(catalogo, valores)
  const llamado = llamadaSql(
    llamada,
    cuerpo
      ? { tipo: 'json', json: cuerpo.json, nombres: claves ?? [] }
      : { tipo: 'textos', textos: consulta.argumentos },
    valores,
  )
  // Three reasons for an answer without rows: HEAD, a function that returns nothing, and a caller
  // who wants the minimum.
  const sinFilas = metodo === 'HEAD' || tipo === 'nada' || preferencias.devolver === 'minimal'
  // A function that does not return rows has its result read as the single column valor, whatever
  // columns the query selects.
  const lectura: Lectura =
    tipo === 'filas' ? consulta.lectura : { ...consulta.lectura, elementos: [columnaSola('valor')] }
  const nivel = compilador.nivel(lectura, compilador.parte(tabla, parte), sinFilas)
  // One row or value is an object or value in the answer, whether or not the caller insists on it.
  const formato =
    conjunto || preferencias.formato.tipo !== 'lista' ? preferencias.formato : unoSolo(preferencias)
  // Without a body the transaction is read only, so a function called that way fails if it tries
  // to write to a table.
  return {
    sentencia: cerrar(valores, {
      antes: `${parte} as (${llamado})`,
      nivel,
      formato: sinFilas ? null : formato,
      deValores: tipo !== 'filas',
      conTotal: contar,
      largoMaximo,
    }),
    ajustes: `${ajustesDePlan(compilador)}${cuerpo === null ? 'set transaction read only' : ''}`,
    responder(resultado) {
      const { estado, rango } = rangoDeLectura(resultado, lectura.salto, contar)
      const cabeceras = { 'content-range': rango }
      // HEAD keeps the status of the read, 200 or 206; the other answers without rows become 204.
      if (sinFilas && metodo !== 'HEAD') {
        return responder({ estado: 204, cuerpo: null, formato, cabeceras }, resultado)
      }
      // For a single answer this takes off the brackets of the list: [5] becomes 5.
      const texto = darForma(resultado.cuerpo, formato, nivel.nombres)
      return responder({ estado, cuerpo: texto, formato, cabeceras }, resultado)
    },
  }
}

/**
 * Refuses filters and limits on a function's single answer. Filtered away, or refused as one too many, it would take
 * back what the function has written: nobody would ever run out of tries at a PIN.
 */
function exigirRespuestaEntera({ nombre, consulta, preferencias }: Peticion): void {
  const { condiciones, limite, salto } = consulta.lectura
  if (condiciones.length === 0 && limite === null && salto === 0 && preferencias.maximo === null) return
  throw new ErrorRest(400, 'PGRST100', `'${nombre}' gives a single answer: it cannot be filtered or limited`)
}

/**
 * Changes only the type, so that a wish to leave out nulls survives.
 */
const unoSolo = ({ formato }: Preferencias) => ({ ...formato, tipo: 'uno' }) as const

const columnaSola = (nombre: string): Elemento => ({
  tipo: 'campo',
  campo: { nombre, pasos: [] },
  alias: null,
  conversion: null,
})

function tablaDe(catalogo: Catalogo, nombre: string): Tabla {
  // Names are looked up in the catalogue first, so an unknown one ends as a 404 and never reaches
  // a statement.
  const tabla = catalogo.tablas.get(nombre)
  if (tabla) return tabla
  throw new ErrorRest(404, 'PGRST205', `Could not find the table 'public.${nombre}' in the schema cache`)
}

/** The address of a single new row, by its primary key. */
function lugarDe(tabla: string, { cuerpo, filas }: Resultado): string | null {
  // With several new rows there is no one address to give, and with none there is nothing to point
  // to.
  if (cuerpo === null || filas !== 1) return null
  const [fila] = JSON.parse(cuerpo) as Record<string, unknown>[]
  // For libros, [{"id":7}] becomes /libros?id=eq.7. A key of several columns gives one filter for
  // each.
  const filtros = Object.entries(fila ?? {}).map(([columna, valor]): [string, string] => [
    columna,
    `eq.${valor}`,
  ])
  return filtros.length > 0 ? `/${tabla}?${new URLSearchParams(filtros)}` : null
}
