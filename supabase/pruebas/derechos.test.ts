/*
 * Compares what the database lets each kind of person do with what the lines in `derechos/`
 * declare. `beforeAll` opens the demo restaurant, reads its tables and functions from the
 * database, and prepares `intentos`, through which the tests make their attempts. The first test
 * matches the names of lines and possible writes; the second skips a line whose table or function
 * it doesn't find, so only the first reports it. The others gather `esperado` and `hallado` under
 * the same keys and compare them once at the end, so one run shows all differences.
 */
import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'
import type { Persona } from './ataques.ts'
import { ajustes } from './derechos/ajustes.ts'
import { clientes } from './derechos/clientes.ts'
import { cocina } from './derechos/cocina.ts'
import { type Derechos, type Escritura, type Linea, type Quien, TODOS } from './derechos/Derechos.ts'
import { finanzas } from './derechos/finanzas.ts'
import { ESCRIBIO, Intentos } from './derechos/Intentos.ts'
import { inventario } from './derechos/inventario.ts'
import { type Lectura, lecturas } from './derechos/lecturas.ts'
import { menu } from './derechos/menu.ts'
import { operador } from './derechos/operador.ts'
import { personal } from './derechos/personal.ts'
import { reparto } from './derechos/reparto.ts'
import { sitio } from './derechos/sitio.ts'
import { ventas } from './derechos/ventas.ts'
import { type Funcion, leerTablas, leerTodasLasFunciones, type Tabla } from './inquilinos.ts'

// Who of a restaurant may write what. Everybody tries each write, and those who succeed have to be the ones of its line.
// A new table or function needs one: add it to its subject's file in derechos/. Who reads what stands in lecturas.ts there.

const temas: Readonly<Record<string, Derechos>> = {
  ajustes,
  clientes,
  cocina,
  finanzas,
  inventario,
  menu,
  operador,
  personal,
  reparto,
  sitio,
  ventas,
}

const raiz = resolve(import.meta.dirname, '..')
const demo = '10000000-0000-4000-8000-000000000000'
const sucursal = '10000000-0000-4000-8000-000000000001'
const invitado = '30000000-0000-4000-8000-000000000001'

const cuentas: { id: string; email: string }[] = JSON.parse(
  readFileSync(join(raiz, 'seed/cuentas.json'), 'utf8'),
)
/**
 * Accounts are found by name at the demo domain. The `invitado` has a fixed id instead, which
 * `beforeAll` adds to `auth.users`, and a name without an account in the file gets null.
 */
const gente = TODOS.map((nombre): Persona & { nombre: Quien } => ({
  nombre,
  id:
    nombre === 'invitado'
      ? invitado
      : (cuentas.find(({ email }) => email === `${nombre}@demo.test`)?.id ?? null),
}))

let servidor: ServidorDePrueba
let tablas: Map<string, Tabla>
let funciones: Map<string, Funcion>
let preguntas: Map<string, Funcion>
let intentos: Intentos

// The extra user and the rows of `rincones.sql` have to be there before `Intentos.preparar`,
// because it picks its sample rows once and keeps them for all tests.
beforeAll(async () => {
  servidor = await abrirServidorDePrueba(raiz, { demo: true })
  const { base } = servidor
  await base.ejecutar(`insert into auth.users (id) values ('${invitado}')`)
  await base.ejecutar(readFileSync(join(import.meta.dirname, 'rincones.sql'), 'utf8'))
  const todas = await leerTablas(base)
  tablas = new Map(todas.map((tabla) => [tabla.nombre, tabla]))
  const todasLasFunciones = await leerTodasLasFunciones(base)
  const porNombre = (cuales: readonly Funcion[]) => new Map(cuales.map((una) => [una.nombre, una]))
  funciones = porNombre(todasLasFunciones.filter(({ escribe }) => escribe))
  preguntas = porNombre(todasLasFunciones.filter(({ escribe }) => !escribe))
  intentos = await Intentos.preparar(base, todas, demo, sucursal)
})
afterAll(() => servidor.cerrar())

const ordenar = (quienes: readonly Quien[]) => TODOS.filter((uno) => quienes.includes(uno))

/** Whoever has the right may lack something else, and is told what. Others hear what a stranger hears. */
function atendidos(respuestas: ReadonlyMap<Quien, string>): Quien[] {
  // The `invitado` is the measure. If he and the mesero hear X, the cajero hears Y and the admin
  // wrote, then the admin and the cajero count. He himself counts only by writing, as his answer
  // can't differ from itself. 42501 is Postgres' code for insufficient privilege and has to begin
  // the answer, while the Spanish text may stand anywhere in it.
  const ajeno = respuestas.get('invitado')
  return TODOS.filter((quien) => {
    const dicho = respuestas.get(quien) ?? ''
    return dicho === ESCRIBIO || (dicho !== ajeno && !/^42501|No tienes permiso/.test(dicho))
  })
}

/**
 * A bare list is short for a line that has only `pueden`.
 */
const linea = (una: readonly Quien[] | Linea): Linea => ('pueden' in una ? una : { pueden: una })

test('every write that somebody may do has a line, and every line a write', () => {
  const posibles = [...tablas.values()].flatMap(({ nombre, inserta, cambia, borra }) => [
    ...(inserta.authenticated.length + inserta.anon.length > 0 ? [`${nombre}: agregar`] : []),
    ...(cambia.authenticated.length + cambia.anon.length > 0 ? [`${nombre}: cambiar`] : []),
    ...(borra.authenticated || borra.anon ? [`${nombre}: borrar`] : []),
  ])
  // `cambiar status` counts here as `cambiar`, so a table may have several lines for changes. The
  // `Set` below folds them into one, as a table's possible change is listed once.
  const escritas = Object.values(temas).flatMap((tema) => [
    ...Object.entries(tema.tablas).flatMap(([tabla, lineas]) =>
      Object.keys(lineas).map((escritura) => `${tabla}: ${escritura.split(' ')[0]}`),
    ),
    ...Object.keys(tema.funciones).map((funcion) => `${funcion}()`),
  ])
  const funcionesPosibles = [...funciones.keys()].map((funcion) => `${funcion}()`)
  expect([...new Set(escritas)].toSorted()).toEqual([...posibles, ...funcionesPosibles].toSorted())
})

test.each(Object.entries(temas))('%s is written by those who may', async (_, tema) => {
  const esperado: Record<string, readonly Quien[]> = {}
  const hallado: Record<string, readonly Quien[]> = {}
  for (const [nombre, lineas] of Object.entries(tema.tablas)) {
    const tabla = tablas.get(nombre)
    if (!tabla) continue
    for (const [escritura, una] of Object.entries(lineas) as [Escritura, readonly Quien[] | Linea][]) {
      const logran: Quien[] = []
      for (const persona of gente) {
        const dicho = await intentos.escribir(tabla, escritura, persona, linea(una))
        // With tables only a row really written counts. An attempt that fails for another reason,
        // such as a constraint, counts as refused, unlike with functions.
        if (dicho === ESCRIBIO) logran.push(persona.nombre)
      }
      esperado[`${nombre}: ${escritura}`] = ordenar(linea(una).pueden)
      hallado[`${nombre}: ${escritura}`] = logran
    }
  }
  for (const [nombre, una] of Object.entries(tema.funciones)) {
    const funcion = funciones.get(nombre)
    if (!funcion) continue
    // All answers are gathered before they are judged, because `atendidos` needs that of the
    // `invitado` to weigh the others.
    const respuestas = new Map<Quien, string>()
    for (const persona of gente)
      respuestas.set(persona.nombre, await intentos.llamar(funcion, persona, linea(una)))
    esperado[`${nombre}()`] = ordenar(linea(una).pueden)
    hallado[`${nombre}()`] = atendidos(respuestas)

    // The same call is made again with `nunca` laid over `con`: `{ a: 1, b: 2 }` and `{ b: 9 }`
    // give `{ a: 1, b: 9 }`. Now nobody may be served, not even those in `pueden`.
    const { nunca, ...resto } = linea(una)
    if (!nunca) continue
    const ajenas = new Map<Quien, string>()
    for (const persona of gente) {
      const otra = { ...resto, con: { ...resto.con, ...nunca } }
      ajenas.set(persona.nombre, await intentos.llamar(funcion, persona, otra))
    }
    esperado[`${nombre}() of somebody else`] = []
    hallado[`${nombre}() of somebody else`] = atendidos(ajenas)
  }
  expect(hallado).toEqual(esperado)
})

test('everybody reads what his screens need', async () => {
  const esperado: Record<string, Lectura> = {}
  const hallado: Record<string, Lectura> = {}
  for (const tabla of tablas.values()) {
    if (tabla.lee.authenticated.length + tabla.lee.anon.length === 0) continue
    // A table without a line is expected to be seen by nobody, so a new one fails here as soon as
    // somebody sees a row. A bare list means people who see everything.
    const dicha = lecturas.tablas[tabla.nombre] ?? []
    const { todo, parte } = 'todo' in dicha ? dicha : { todo: dicha, parte: [] }
    const ven: { todo: Quien[]; parte: Quien[] } = { todo: [], parte: [] }
    for (const persona of gente) {
      const { ve, hay } = await intentos.leer(tabla, persona)
      if (ve > 0 && ve >= hay) ven.todo.push(persona.nombre)
      // Nobody may have anything of his own at this hour.
      else if (ve > 0 || parte.includes(persona.nombre)) ven.parte.push(persona.nombre)
    }
    esperado[tabla.nombre] = { todo: ordenar(todo), parte: ordenar(parte) }
    hallado[tabla.nombre] = ven
  }
  for (const [nombre, funcion] of preguntas) {
    const una = linea(lecturas.funciones[nombre] ?? [])
    const respuestas = new Map<Quien, string>()
    for (const persona of gente)
      respuestas.set(persona.nombre, await intentos.preguntar(funcion, persona, una))
    // Only functions that refuse a visitor without an account are compared. One that answers him
    // in any other way is left out.
    if (!respuestas.get('publico')?.startsWith('42501')) continue
    esperado[`${nombre}()`] = ordenar(una.pueden)
    hallado[`${nombre}()`] = atendidos(respuestas)
  }
  expect(hallado).toEqual(esperado)
})
