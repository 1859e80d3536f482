/*
 * Turns the parameters of a request into one tree of reads. The `select` text gives the shape,
 * while filters, order and limits are first gathered in a second tree of levels, keyed by the path
 * written before each word, because parameters may come in any order. `armar` then walks both
 * trees together, hands each relation its level and refuses a level that no relation has claimed.
 */
import { ErrorRest } from '../errores.ts'
import type { Campo, Condicion, Elemento, Lectura, Orden } from './arbol.ts'
import { Cursor, leerCampo } from './cursor.ts'
import { leerGrupo, leerNombres, leerOrden, leerPrueba, pareceFiltro } from './filtros.ts'
import { type ElementoLeido, leerSeleccion, type RelacionLeida } from './seleccion.ts'

export interface Consulta {
  readonly lectura: Lectura
  /** The columns that a write sets, when the caller names them. */
  readonly columnas: readonly string[] | null
  /** The columns that decide whether a written row exists already. */
  readonly conflicto: readonly string[] | null
  /** Parameters that are neither words of the interface nor filters: arguments of a function called by GET. */
  readonly argumentos: ReadonlyMap<string, readonly string[]>
}

/** What the parameters say of one level, gathered before it is known which relation they mean. */
interface Nivel {
  /**
   * Conditions from repeated parameters add up, while a later order, limit or offset replaces the
   * earlier one.
   */
  readonly condiciones: Condicion[]
  readonly hijos: Map<string, Nivel>
  orden: Orden[]
  limite: number | null
  salto: number
}

/**
 * A function instead of a shared constant, because `anotar` changes levels in place.
 */
const nivelVacio = (): Nivel => ({ condiciones: [], hijos: new Map(), orden: [], limite: null, salto: 0 })

export function leerConsulta(parametros: URLSearchParams, conArgumentos = false): Consulta {
  const raiz = nivelVacio()
  const argumentos = new Map<string, string[]>()
  for (const [clave, valor] of parametros) {
    if (clave === 'select' || clave === 'columns' || clave === 'on_conflict') continue
    // With `conArgumentos`, `id=5` is an argument, `id=eq.5` stays a filter and `limit=5` stays a
    // limit. Without it, `id=5` is read as a filter and fails.
    if (conArgumentos && !esPalabra(clave) && !pareceFiltro(valor)) {
      argumentos.set(clave, [...(argumentos.get(clave) ?? []), valor])
      continue
    }
    anotar(raiz, clave, valor)
  }
  const columnas = parametros.get('columns')
  // An empty `on_conflict` counts as absent below, whereas an empty `columns` is parsed and fails
  // for want of a name.
  const conflicto = parametros.get('on_conflict')
  return {
    lectura: armar(leerSeleccion(parametros.get('select') ?? '*'), raiz),
    columnas: columnas === null ? null : leerNombres(columnas, 'columns parameter'),
    conflicto: conflicto ? leerNombres(conflicto, 'on_conflict parameter') : null,
    argumentos,
  }
}

const esPalabra = (clave: string): boolean => /(?:^|\.)(?:order|limit|offset|or|and)$/.test(clave)

function anotar(raiz: Nivel, clave: string, valor: string): void {
  const { ruta, campo, negada } = leerRuta(clave)
  let nivel = raiz
  for (const paso of ruta) {
    const hijo = nivel.hijos.get(paso) ?? nivelVacio()
    nivel.hijos.set(paso, hijo)
    nivel = hijo
  }
  // After a JSON step the name can only be a column: `order->>a=eq.1` filters a column called
  // `order`.
  if (campo.pasos.length === 0) {
    switch (campo.nombre) {
      case 'or':
      case 'and':
        nivel.condiciones.push(leerGrupo(campo.nombre, negada, valor))
        return
      case 'order':
        // An empty `order` is passed over, since `leerOrden` needs at least one name.
        if (valor) nivel.orden = leerOrden(valor)
        return
      case 'limit':
        nivel.limite = leerCuenta(valor, 'Limit')
        return
      case 'offset':
        nivel.salto = leerCuenta(valor, 'Offset')
        return
    }
  }
  nivel.condiciones.push(leerPrueba(campo, valor))
}

/** `orders.order_items.limit`: the relations on the way, then the word or column meant there. */
function leerRuta(clave: string): { ruta: string[]; campo: Campo; negada: boolean } {
  const cursor = new Cursor(clave, 'tree path')
  const ruta: string[] = []
  let campo = leerCampo(cursor)
  // A dot shows that the name just read was a step on the way: `a.b.limit` gives the path `a`, `b`
  // and the field `limit`.
  while (campo.pasos.length === 0 && cursor.toma('.')) {
    ruta.push(campo.nombre)
    campo = leerCampo(cursor)
  }
  cursor.exigeFinal()
  // In `x.not.or` the `not` reads like a relation. It means negation only right before `or` or
  // `and`, and is then removed so that no level of that name is opened.
  const negada = ruta.at(-1) === 'not' && (campo.nombre === 'or' || campo.nombre === 'and')
  if (negada) ruta.pop()
  return { ruta, campo, negada }
}

function leerCuenta(valor: string, que: string): number {
  // Fifteen digits stay within the integers that a number holds exactly. The minus sign is let
  // through so that `-1` gets the range error below, not a parse error.
  if (!/^-?\d{1,15}$/.test(valor)) new Cursor(valor, que.toLowerCase()).fallo('expecting a number')
  const cuenta = Number(valor)
  if (cuenta < 0) {
    throw new ErrorRest(416, 'PGRST103', 'Requested range not satisfiable', {
      details: `${que} should be greater than or equal to zero.`,
    })
  }
  return cuenta
}

function armar(elementos: readonly ElementoLeido[], nivel: Nivel): Lectura {
  const armados = elementos.map((elemento): Elemento => {
    if (elemento.tipo !== 'relacion') return elemento
    const { elementos: suyos, ...relacion } = elemento
    return { ...relacion, lectura: armar(suyos, tomarHijo(nivel, elemento)) }
  })
  // Has to run after the relations above have taken their levels out of the map; what is left
  // matches nothing in `select`. The first such name is reported.
  const [sobrante] = nivel.hijos.keys()
  if (sobrante !== undefined) {
    throw new ErrorRest(400, 'PGRST108', `'${sobrante}' is not an embedded resource in this request`, {
      hint: `Verify that '${sobrante}' is included in the 'select' query parameter.`,
    })
  }
  const { condiciones, orden, limite, salto } = nivel
  return { elementos: armados, condiciones, orden, limite, salto }
}

/** The parameters name a relation by its alias or by its own name; each is used once. */
function tomarHijo(nivel: Nivel, relacion: RelacionLeida): Nivel {
  // The alias is tried first, so with `x:t(*),t(*)` the parameters `x.a` and `t.a` reach the first
  // and the second relation.
  for (const nombre of [relacion.alias, relacion.nombre]) {
    const hijo = nombre === null ? undefined : nivel.hijos.get(nombre)
    if (nombre !== null && hijo) {
      nivel.hijos.delete(nombre)
      return hijo
    }
  }
  return nivelVacio()
}
