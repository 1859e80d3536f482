/*
 * Turns the text of a select list into entries by recursive descent: one cursor moves through the
 * text from left to right, and each function takes its own part and leaves the rest to the next. A
 * relation reads the list in its parentheses the same way as the outermost one, which is how
 * levels nest.
 */
import { ErrorRest } from '../errores.ts'
import type { Elemento, Relacion } from './arbol.ts'
import { Cursor, leerCampo, leerNombre } from './cursor.ts'

/** An entry of the select list, before the other parameters have added their conditions to the relations. */
export type ElementoLeido = Exclude<Elemento, Relacion> | RelacionLeida

export interface RelacionLeida extends Omit<Relacion, 'lectura'> {
  readonly elementos: readonly ElementoLeido[]
}

export function leerSeleccion(texto: string): ElementoLeido[] {
  const cursor = new Cursor(texto, 'select parameter')
  if (cursor.alFinal) return []
  const elementos = leerElementos(cursor)
  cursor.exigeFinal()
  return elementos
}

function leerElementos(cursor: Cursor): ElementoLeido[] {
  const elementos: ElementoLeido[] = []
  do elementos.push(leerElemento(cursor))
  while (cursor.toma(','))
  return elementos
}

const conversionEscrita = /::([\p{L}\p{N}_ ]+(?:\[\])?)/uy
const agregado = /\.(?:count|sum|avg|min|max)\(\)/y

function leerElemento(cursor: Cursor): ElementoLeido {
  if (cursor.toma('*')) return { tipo: 'todo' }
  const esparcida = cursor.toma('...')
  let alias: string | null = null
  let campo = leerCampo(cursor)
  // A name before a single colon is the alias: `a:titulo` gives alias `a` and field `titulo`. In
  // `id::text` the colons have to stay for the conversion below.
  if (campo.pasos.length === 0 && cursor.ve(':') && !cursor.ve('::')) {
    cursor.exige(':')
    alias = campo.nombre
    campo = leerCampo(cursor)
  }
  if (campo.pasos.length === 0 && (cursor.ve('!') || cursor.ve('('))) {
    return leerRelacion(cursor, campo.nombre, alias, esparcida)
  }
  if (esparcida) cursor.fallo('expecting "("')
  const conversion = cursor.casa(conversionEscrita)?.[1]?.trim() ?? null
  if (cursor.casa(agregado)) throw sinAgregados()
  return { tipo: 'campo', campo, alias, conversion }
}

function leerRelacion(
  cursor: Cursor,
  nombre: string,
  alias: string | null,
  esparcida: boolean,
): RelacionLeida {
  let pista: string | null = null
  let obligatoria = false
  // `left` changes nothing, since a relation is optional unless `inner` is there; of several other
  // marks the last one stays as the hint.
  while (cursor.toma('!')) {
    const marca = leerNombre(cursor)
    if (marca === 'inner') obligatoria = true
    else if (marca !== 'left') pista = marca
  }
  cursor.abre()
  const elementos = cursor.ve(')') ? [] : leerElementos(cursor)
  cursor.cierra()
  // `count()` reads like a relation without elements, so it is caught only here; `count(id)`
  // remains a relation of that name.
  if (nombre === 'count' && elementos.length === 0) throw sinAgregados()
  return { tipo: 'relacion', nombre, alias, pista, obligatoria, esparcida, elementos }
}

/** The hosted service ships with aggregates switched off; only the plain `count` of a level works there. */
const sinAgregados = () => new ErrorRest(400, 'PGRST123', 'Use of aggregate functions is not allowed')
