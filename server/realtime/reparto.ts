import { setImmediate as unMomento } from 'node:timers/promises'
import type { BaseDatos } from '../database/base.ts'
import type { Cambio } from './cola.ts'
import { filtrar } from './filtrado.ts'
import type { Filtro } from './filtro.ts'
import { type Lecturas, lecturasDe } from './lectura.ts'
import { escribirCambio, type Vista } from './mensaje.ts'
import type { Oyentes } from './oyentes.ts'
import { esDeOtro } from './persona.ts'
import { columnasDe, type Suscripcion } from './suscripcion.ts'
import { type Derecho, describirTabla, type Tabla } from './tabla.ts'

const largoDeMensaje = 1_000_000
/** A length that is always allowed: the rows of most tables are shorter. */
const largoCorriente = 2_000
/**
 * What a change, and a batch of them, may come to for all its listeners together. Two hundred screens that are told a
 * row of 1 MB would otherwise hold up everybody for seconds.
 */
const letrasPorCambio = 5_000_000
const letrasPorLote = 30_000_000
/**
 * The most that a team may have to be told at once, counted by its changes and subscriptions. Nobody gets an answer while
 * it is decided who hears of what: with more its screens start over.
 */
const noticiasPorEquipo = 1_000_000
/** After this many letters, others are served before the next change is told. */
const letrasSeguidas = 500_000

/** Tells a change to those who may know it, within so many letters; gives how many there were. */
type Contar = (cambio: Cambio, letras: number) => number

/** What a subscription would be told of a change. */
interface Noticia {
  readonly cambio: Cambio
  readonly suscripcion: Suscripcion
  readonly filtro: Filtro | null
  readonly vista: Vista
}

/**
 * Tells a batch of changes to those who asked for them and may know them, in the order of the commits.
 *
 * A new or changed row goes to whoever may read it. Of a deleted row its readers learn the key, or the whole row
 * where the table keeps it. When the policies can no longer tell whose it was, everybody with some right to the
 * table learns the key, unless it was a team's and he has none: a screen must drop what is gone.
 */
export async function repartir(base: BaseDatos, oyentes: Oyentes, cambios: readonly Cambio[]): Promise<void> {
  const momento = new Date().toISOString()
  const porTabla = new Map<number, Contar>()
  // The tables are handled one after the other: the feeds take a single connection from those who sell.
  for (const [oid, suyos] of Map.groupBy(cambios, ({ tabla }) => tabla)) {
    const suscripciones = oyentes.de(oid)
    const tabla = suscripciones.length > 0 ? await describirTabla(base, oid) : null
    if (tabla) porTabla.set(oid, await decidir(base, tabla, suscripciones, suyos, momento))
  }
  let quedan = letrasPorLote
  let seguidas = 0
  for (const cambio of cambios) {
    const letras = porTabla.get(cambio.tabla)?.(cambio, Math.min(quedan, letrasPorCambio)) ?? 0
    quedan -= letras
    seguidas += letras
    if (seguidas > letrasSeguidas) {
      await unMomento()
      seguidas = 0
    }
  }
}

/** Finds out who may know what, and gives the function that tells one of the changes. */
async function decidir(
  base: BaseDatos,
  tabla: Tabla,
  suscripciones: readonly Suscripcion[],
  cambios: readonly Cambio[],
  momento: string,
): Promise<Contar> {
  // Only those whom a change concerns: otherwise each restaurant's notices would wait for the policies to be asked for
  // the screens of all others.
  const interesadas = suscripciones.filter((una) => cambios.some((cambio) => leConcierne(una, cambio)))
  if (interesadas.length === 0) return () => 0
  const personas = interesadas.map(({ oyente }) => oyente.persona)
  const lecturas = await lecturasDe(base, tabla, personas, cambios)
  // Whoever may know none of the changes is passed over at once: a stranger may have a hundred thousand subscriptions.
  const ajenas = new Set<string>()
  for (const [clave, suyas] of lecturas) {
    if (cambios.every((cambio) => suyas.get(cambio) === false)) ajenas.add(clave)
  }
  const propias = sinDesmedidas(
    interesadas.filter(({ oyente }) => !ajenas.has(oyente.persona.clave)),
    cambios,
  )
  // The filters come after the policies: the time that a filter takes on a row would tell what the row says.
  const noticias = await filtrar(base, tabla, [...noticiasDe(tabla, propias, lecturas, cambios)])
  const porCambio = Map.groupBy(noticias, ({ cambio }) => cambio)

  return (cambio, letras) => {
    let contadas = 0
    const escritos = new Map<string, string>()
    const porOyente = Map.groupBy(porCambio.get(cambio) ?? [], ({ suscripcion }) => suscripcion.oyente)
    const largoMaximo = Math.min(largoDeMensaje, Math.max(largoCorriente, letras / porOyente.size))
    for (const [oyente, suyas] of porOyente) {
      const porVista = Map.groupBy(suyas, ({ vista }) => JSON.stringify(vista))
      for (const [clave, iguales] of porVista) {
        const [noticia] = iguales
        if (!noticia) continue
        const texto =
          escritos.get(clave) ?? escribirCambio(tabla, cambio, noticia.vista, momento, largoMaximo)
        escritos.set(clave, texto)
        contadas += texto.length
        oyente.contar(
          iguales.map(({ suscripcion }) => suscripcion.id),
          texto,
        )
      }
    }
    return contadas
  }
}

/** Leaves out the teams that ask for too much, and has them start over. */
function sinDesmedidas(suscripciones: readonly Suscripcion[], cambios: readonly Cambio[]): Suscripcion[] {
  const porEquipo = Map.groupBy(suscripciones, ({ oyente: { persona } }) => persona.equipo ?? persona.clave)
  return [...porEquipo.values()].flatMap((suyas) => {
    const suyos = cambios.filter(({ equipo }) => !suyas[0] || !esDeOtro(suyas[0].oyente.persona, equipo))
    if (suyas.length * suyos.length <= noticiasPorEquipo) return suyas
    for (const oyente of new Set(suyas.map((una) => una.oyente))) oyente.reiniciar('Changes were missed')
    return []
  })
}

/** Whether the subscription asks for such changes, and does not come from another team than the row. */
const leConcierne = ({ evento, oyente }: Suscripcion, cambio: Cambio): boolean =>
  (evento === '*' || evento === cambio.evento) && !esDeOtro(oyente.persona, cambio.equipo)

function* noticiasDe(
  tabla: Tabla,
  suscripciones: readonly Suscripcion[],
  lecturas: ReadonlyMap<string, Lecturas>,
  cambios: readonly Cambio[],
): Generator<Noticia> {
  for (const suscripcion of suscripciones) {
    const { oyente, filtro } = suscripcion
    const suyas = lecturas.get(oyente.persona.clave)
    for (const cambio of cambios) {
      if (!leConcierne(suscripcion, cambio)) continue
      const vista = vistaDe(
        tabla,
        cambio,
        suscripcion,
        tabla.derechos[oyente.persona.rol],
        suyas?.get(cambio),
      )
      if (vista) yield { cambio, suscripcion, filtro, vista }
    }
  }
}

/** Null when the listener must not hear of it. */
function vistaDe(
  tabla: Tabla,
  cambio: Cambio,
  { filtro, columnas: pedidas }: Suscripcion,
  derecho: Derecho,
  lee: boolean | undefined,
): Vista | null {
  // The token may have been renewed for another role since the filter was accepted.
  if (!contiene(derecho.columnas, columnasDe(filtro))) return null
  const columnas = pedidas
    ? derecho.columnas.filter((columna) => pedidas.includes(columna))
    : derecho.columnas
  if (cambio.evento !== 'DELETE') {
    // The former row comes whole only to listeners who may read every row: others may read it now and not before.
    const anterior = tabla.filaCompleta && derecho.leeTodo ? 'completa' : 'clave'
    return lee ? { columnas, anterior } : null
  }
  if (lee === false) return null
  if (lee && tabla.filaCompleta) return { columnas, anterior: 'completa' }
  // A filter on other columns cannot be matched against the key, and would tell what the row said.
  const clave = tabla.columnas.filter(({ esClave }) => esClave).map(({ nombre }) => nombre)
  return contiene(clave, columnasDe(filtro)) ? { columnas, anterior: 'clave' } : null
}

function contiene(conjunto: readonly string[], elementos: readonly string[]): boolean {
  return elementos.every((elemento) => conjunto.includes(elemento))
}
