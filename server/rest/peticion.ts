import { JsonDesmedido, leerJson } from '../leerJson.ts'
import { ErrorRest } from './errores.ts'
import type { Formato } from './sentencias/sentencia.ts'

/** What the headers of a request ask for. */
export interface Preferencias {
  readonly formato: Formato
  readonly devolver: 'representation' | 'minimal' | 'headers-only' | null
  readonly repetidas: 'fundir' | 'ignorar' | null
  readonly contar: boolean
  readonly conDefectos: boolean
  /** More rows than this are not written. */
  readonly maximo: number | null
}

export function leerPreferencias(cabeceras: Headers): Preferencias {
  exigirEsquema(cabeceras.get('accept-profile') ?? cabeceras.get('content-profile'))
  const dichas = preferenciasDe(cabeceras.get('prefer') ?? '')
  const estricta = dichas.get('handling') === 'strict'
  if (estricta) rechazarDesconocidas(dichas)
  const devolver = dichas.get('return')
  const repetidas = dichas.get('resolution')
  const maximo = dichas.get('max-affected')
  return {
    formato: leerFormato(cabeceras.get('accept') ?? '*/*'),
    devolver:
      devolver === 'representation' || devolver === 'minimal' || devolver === 'headers-only'
        ? devolver
        : null,
    repetidas:
      repetidas === 'merge-duplicates' ? 'fundir' : repetidas === 'ignore-duplicates' ? 'ignorar' : null,
    // A true count is as good an estimate as any, and on one machine it is cheap.
    contar: dichas.has('count'),
    conDefectos: dichas.get('missing') === 'default',
    maximo: estricta && maximo !== undefined ? Number(maximo) : null,
  }
}

/** Refuses every schema but the one that is exposed. */
function exigirEsquema(esquema: string | null): void {
  if (esquema === null || esquema === 'public') return
  throw new ErrorRest(406, 'PGRST106', `Invalid schema: ${esquema}`, {
    hint: 'Only the following schemas are exposed: public',
  })
}

const conocidas = new Map([
  ['return', /^(representation|minimal|headers-only)$/],
  ['resolution', /^(merge|ignore)-duplicates$/],
  ['count', /^(exact|planned|estimated)$/],
  ['missing', /^(default|null)$/],
  ['handling', /^(strict|lenient)$/],
  ['max-affected', /^\d{1,9}$/],
])

/** The first word on a subject counts, as the standard for this header has it. */
function preferenciasDe(texto: string): Map<string, string> {
  const dichas = new Map<string, string>()
  for (const parte of texto.split(',')) {
    const [nombre = '', valor = ''] = parte.trim().split('=')
    if (nombre && !dichas.has(nombre)) dichas.set(nombre, valor)
  }
  return dichas
}

function rechazarDesconocidas(dichas: ReadonlyMap<string, string>): void {
  const ajenas = [...dichas].filter(([nombre, valor]) => !conocidas.get(nombre)?.test(valor))
  if (ajenas.length === 0) return
  throw new ErrorRest(400, 'PGRST122', 'Invalid preferences given with handling=strict', {
    details: `Invalid preferences: ${ajenas.map((ajena) => ajena.join('=')).join(', ')}`,
  })
}

const tiposDeLista = new Set(['*/*', 'application/*', 'application/json', 'application/vnd.pgrst.array+json'])

function leerFormato(acepta: string): Formato {
  for (const opcion of acepta.split(',')) {
    const [tipo = '', ...parametros] = opcion.split(';').map((parte) => parte.trim())
    const sinNulos = parametros.includes('nulls=stripped')
    if (tiposDeLista.has(tipo)) return { tipo: 'lista', sinNulos }
    if (tipo === 'application/vnd.pgrst.object+json') return { tipo: 'uno', sinNulos }
    if (tipo === 'text/csv') return { tipo: 'csv', sinNulos: false }
  }
  throw new ErrorRest(406, 'PGRST107', `None of these media types are available: ${acepta}`)
}

/** `Range: 0-9`, an older way to say limit and offset. */
export function leerRango(cabeceras: Headers): { salto: number; limite: number | null } | null {
  const rango = /^(?:items=)?(\d{1,15})-(\d{1,15})?$/.exec(cabeceras.get('range') ?? '')
  if (!rango) return null
  const salto = Number(rango[1])
  const ultima = rango[2] === undefined ? null : Number(rango[2])
  if (ultima !== null && ultima < salto) {
    throw new ErrorRest(416, 'PGRST103', 'Requested range not satisfiable', {
      details: 'The lower boundary must be lower than or equal to the upper boundary in the Range header.',
    })
  }
  return { salto, limite: ultima === null ? null : ultima - salto + 1 }
}

/**
 * A JSON body, kept as text: the database reads it itself, with its numbers and the order of its keys. Of its value
 * only the outline is kept, since what it holds takes twenty times its text, and hundreds may wait for the database.
 */
export interface Cuerpo {
  readonly json: string
  /** A list of rows, or a single one. */
  readonly esLista: boolean
  readonly sonObjetos: boolean
  /** The keys that all of them carry; null when they differ. */
  readonly claves: readonly string[] | null
}

export function leerCuerpo(texto: string, piezasMaximas: number): Cuerpo {
  let valor: unknown
  try {
    valor = leerJson(texto, piezasMaximas)
  } catch (causa) {
    if (causa instanceof JsonDesmedido) throw new ErrorRest(413, 'PGRST102', 'Request body too large')
    throw new ErrorRest(400, 'PGRST102', 'Empty or invalid json')
  }
  const filas: unknown[] = Array.isArray(valor) ? valor : [valor]
  const sonObjetos = filas.every(esObjeto)
  return {
    json: texto,
    esLista: Array.isArray(valor),
    sonObjetos,
    claves: sonObjetos ? clavesComunes(filas) : null,
  }
}

const esObjeto = (valor: unknown): valor is object =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor)

function clavesComunes(filas: readonly object[]): string[] | null {
  const claves = Object.keys(filas[0] ?? {})
  const iguales = filas.every((fila) => {
    const suyas = Object.keys(fila)
    return suyas.length === claves.length && claves.every((clave) => Object.hasOwn(fila, clave))
  })
  return iguales ? claves : null
}

/** The names in a single object, or null when the body is something else. */
export function clavesDe({ esLista, claves }: Cuerpo): readonly string[] | null {
  return esLista ? null : claves
}

/** A body of one object or a list of them, as a list. All must carry the same keys unless the columns are named apart. */
export function filasDe(
  { json, esLista, sonObjetos, claves }: Cuerpo,
  columnas: readonly string[] | null,
): { json: string; columnas: readonly string[] } {
  if (!sonObjetos) throw new ErrorRest(400, 'PGRST102', 'Empty or invalid json')
  const escritas = columnas ?? claves
  if (!escritas) throw new ErrorRest(400, 'PGRST102', 'All object keys must match')
  return { json: esLista ? json : `[${json}]`, columnas: escritas }
}
