import type { RolDeBase } from '../../identidad.ts'
import { ErrorRest } from '../errores.ts'
import type { Condicion, Lectura } from './arbol.ts'

/** The largest reads of the screens embed five relations in two levels. */
const relacionesPorPeticion = 12
const nivelesDeRelaciones = 4

/** The screens ask for less than ten. Each is compared with every row; so is what the rows are sorted by. */
const condicionesPorPeticion = 40

/** The database needs years for some patterns on some texts, and no screen asks for any. */
const patronesAbiertos = new Set(['~', '~*'])

/** Refuses what a single caller could keep the database busy with. The project's own functions may ask for anything. */
export function exigirMesura(lectura: Lectura, rol: RolDeBase): void {
  if (rol === 'service_role') return
  let relaciones = 0
  let condiciones = 0
  const recorrer = (nivel: Lectura, profundidad: number): void => {
    for (const prueba of nivel.condiciones.flatMap(pruebasDe)) {
      if (esCostosa(prueba)) {
        throw new ErrorRest(403, '42501', 'Filters by regular expression or text search are not allowed')
      }
      condiciones += comparacionesDe(prueba)
    }
    condiciones += nivel.orden.length
    if (condiciones > condicionesPorPeticion) {
      throw new ErrorRest(400, 'PGRST100', 'Too many conditions', {
        details: `At most ${condicionesPorPeticion} are allowed; for a list of values there is \`in\`.`,
      })
    }
    for (const elemento of nivel.elementos) {
      if (elemento.tipo !== 'relacion') continue
      if (++relaciones > relacionesPorPeticion || profundidad === nivelesDeRelaciones) {
        throw new ErrorRest(400, 'PGRST100', 'Too many embedded relations', {
          details: `At most ${relacionesPorPeticion} are allowed, in at most ${nivelesDeRelaciones} levels.`,
        })
      }
      recorrer(elemento.lectura, profundidad + 1)
    }
  }
  recorrer(lectura, 0)
}

type Prueba = Extract<Condicion, { tipo: 'prueba' }>

const pruebasDe = (condicion: Condicion): readonly Prueba[] =>
  condicion.tipo === 'grupo' ? condicion.condiciones.flatMap(pruebasDe) : [condicion]

/** `like(any).{a%,b%}` compares with each of its patterns. */
const comparacionesDe = ({ operacion }: Prueba): number =>
  operacion.tipo === 'binaria' && operacion.cuantificador ? operacion.valor.split(',').length : 1

/** A text search takes a text apart anew for every row and condition. */
const esCostosa = ({ operacion }: Prueba): boolean =>
  operacion.tipo === 'texto' || (operacion.tipo === 'binaria' && patronesAbiertos.has(operacion.operador))
