import type { RolDeBase } from '../../identidad.ts'
import { ErrorRest } from '../errores.ts'
import type { Campo, Condicion, Elemento, Lectura } from './arbol.ts'

/** The largest reads of the screens embed five relations in two levels. */
const relacionesPorPeticion = 12
const nivelesDeRelaciones = 4

/**
 * The most steps for each row, in all levels together; the screens ask for less than ten. The database notices that its
 * time is up only when it is through with a row: a text of a restaurant's page holds 2 MB, and each step reads it
 * whole.
 */
const pasosPorFila = 40

/**
 * The most letters in all patterns together, for the same reason: each letter of a pattern may be compared with each of
 * the text.
 */
const letrasDePatrones = 200

/** The database needs years for some patterns on some texts, and no screen asks for any. */
const patronesAbiertos = new Set(['~', '~*'])

/** Refuses what a single caller could keep the database busy with. The project's own functions may ask for anything. */
export function exigirMesura(lectura: Lectura, rol: RolDeBase): void {
  if (rol === 'service_role') return
  const niveles = cabeEn(lectura, nivelesDeRelaciones) ? nivelesDe(lectura) : []
  if (niveles.length === 0 || niveles.length > 1 + relacionesPorPeticion) {
    throw new ErrorRest(400, 'PGRST100', 'Too many embedded relations', {
      details: `At most ${relacionesPorPeticion} are allowed, in at most ${nivelesDeRelaciones} levels.`,
    })
  }
  const pruebas = niveles.flatMap(({ condiciones }) => condiciones.flatMap(pruebasDe))
  if (pruebas.some(esCostosa)) {
    throw new ErrorRest(403, '42501', 'Filters by regular expression or text search are not allowed')
  }
  if (suma(pruebas.map(comparacionesDe)) + suma(niveles.map(pasosDe)) > pasosPorFila) {
    throw new ErrorRest(400, 'PGRST100', 'Too many conditions', {
      details: `At most ${pasosPorFila} are allowed, together with the columns to sort by, those asked for again and the steps into JSON; for a list of values there is \`in\`.`,
    })
  }
  if (suma(pruebas.map(letrasDe)) > letrasDePatrones) {
    throw new ErrorRest(400, 'PGRST100', 'Too long patterns', {
      details: `All together may have ${letrasDePatrones} letters.`,
    })
  }
}

const relacionesDe = ({ elementos }: Lectura): Lectura[] =>
  elementos.flatMap((elemento) => (elemento.tipo === 'relacion' ? [elemento.lectura] : []))

const nivelesDe = (lectura: Lectura): Lectura[] => [lectura, ...relacionesDe(lectura).flatMap(nivelesDe)]

const cabeEn = (lectura: Lectura, niveles: number): boolean =>
  niveles >= 0 && relacionesDe(lectura).every((relacion) => cabeEn(relacion, niveles - 1))

type Prueba = Extract<Condicion, { tipo: 'prueba' }>

const pruebasDe = (condicion: Condicion): readonly Prueba[] =>
  condicion.tipo === 'grupo' ? condicion.condiciones.flatMap(pruebasDe) : [condicion]

/** `like(any).{a%,b%}` compares with each of its patterns. */
const comparacionesDe = ({ campo, operacion }: Prueba): number =>
  (operacion.tipo === 'binaria' && operacion.cuantificador ? operacion.valor.split(',').length : 1) *
  (1 + campo.pasos.length)

/** What a level does with its rows besides comparing them. */
function pasosDe({ elementos, orden }: Lectura): number {
  const columnas = elementos.flatMap(columnaDe)
  const repetidas = columnas.length - new Set(columnas.map(({ nombre }) => nombre)).size
  const campos = [...columnas, ...orden.map(({ campo }) => campo)]
  return repetidas + orden.length + suma(campos.map(({ pasos }) => pasos.length))
}

const columnaDe = (elemento: Elemento): Campo[] => {
  if (elemento.tipo === 'relacion') return []
  return [elemento.tipo === 'todo' ? { nombre: '*', pasos: [] } : elemento.campo]
}

const letrasDe = ({ operacion }: Prueba): number =>
  operacion.tipo === 'binaria' && operacion.operador.endsWith('like') ? operacion.valor.length : 0

/** A text search takes a text apart anew for every row and condition. */
const esCostosa = ({ operacion }: Prueba): boolean =>
  operacion.tipo === 'texto' || (operacion.tipo === 'binaria' && patronesAbiertos.has(operacion.operador))

const suma = (numeros: readonly number[]): number => numeros.reduce((total, numero) => total + numero, 0)
