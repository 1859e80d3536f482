import type { BaseDatos } from '../database/base.ts'
import type { Identidad } from '../identidad.ts'
import type { Cambio } from './cola.ts'
import { filtrar } from './filtrado.ts'
import { type Lecturas, lecturasDe } from './lectura.ts'
import { escribirCambio, type Vista } from './mensaje.ts'
import type { Oyentes } from './oyentes.ts'
import type { Persona } from './persona.ts'
import { columnasDe, type Suscripcion } from './suscripcion.ts'
import { type Derecho, describirTabla, type Tabla } from './tabla.ts'

/** A subscription with the changes that it asked for. */
interface Interes {
  readonly suscripcion: Suscripcion
  readonly persona: Persona
  readonly derecho: Derecho
  readonly cambios: readonly Cambio[]
}

/**
 * Tells a batch of changes to those who asked for them and may know them, in the order of the commits.
 *
 * A new or changed row goes to whoever may read it. Of a deleted row its readers learn the key, or the whole row
 * where the table keeps it. When the policies can no longer tell whose it was, everybody with some right to the
 * table learns the key: a screen must drop what is gone.
 */
export async function repartir(base: BaseDatos, oyentes: Oyentes, cambios: readonly Cambio[]): Promise<void> {
  const momento = new Date().toISOString()
  const porTabla = new Map(
    await Promise.all(
      [...Map.groupBy(cambios, ({ tabla }) => tabla)].map(async ([oid, suyos]) => {
        const suscripciones = oyentes.de(oid)
        const tabla = suscripciones.length > 0 ? await describirTabla(base, oid) : null
        return [oid, tabla && (await decidir(base, tabla, suscripciones, suyos, momento))] as const
      }),
    ),
  )
  for (const cambio of cambios) porTabla.get(cambio.tabla)?.(cambio)
}

/** Finds out who may know what, and gives the function that tells one of the changes. */
async function decidir(
  base: BaseDatos,
  tabla: Tabla,
  suscripciones: readonly Suscripcion[],
  cambios: readonly Cambio[],
  momento: string,
): Promise<(cambio: Cambio) => void> {
  const intereses = await interesesEn(base, tabla, suscripciones, cambios)
  const lecturas = await leerComoCadaUna(base, tabla, intereses)
  const porCambio = Map.groupBy(
    intereses.flatMap((interes) => interes.cambios.map((cambio) => ({ cambio, ...interes }))),
    ({ cambio }) => cambio,
  )

  return (cambio) => {
    const escritos = new Map<string, string>()
    const porOyente = Map.groupBy(porCambio.get(cambio) ?? [], ({ suscripcion }) => suscripcion.oyente)
    for (const [oyente, suyos] of porOyente) {
      const idsPorVista = new Map<string, number[]>()
      for (const { suscripcion, persona, derecho } of suyos) {
        const lee = derecho.leeTodo || lecturas.get(persona.clave)?.get(cambio)
        const vista = vistaDe(tabla, cambio, suscripcion, derecho, lee)
        if (!vista) continue
        const clave = JSON.stringify(vista)
        if (!escritos.has(clave)) escritos.set(clave, escribirCambio(tabla, cambio, vista, momento))
        idsPorVista.set(clave, [...(idsPorVista.get(clave) ?? []), suscripcion.id])
      }
      for (const [clave, ids] of idsPorVista) oyente.contar(ids, escritos.get(clave) ?? '')
    }
  }
}

async function interesesEn(
  base: BaseDatos,
  tabla: Tabla,
  suscripciones: readonly Suscripcion[],
  cambios: readonly Cambio[],
): Promise<Interes[]> {
  const filtros = new Map(suscripciones.flatMap(({ filtro }) => (filtro ? [[filtro.texto, filtro]] : [])))
  const pasan = await filtrar(base, tabla, [...filtros.values()], cambios)
  return suscripciones.flatMap((suscripcion) => {
    const { oyente, evento, filtro } = suscripcion
    const { persona } = oyente
    const derecho = tabla.derechos[persona.identidad.rol]
    // The token may have been renewed for another role since the filter was accepted.
    const leeAlgo = derecho.leeTodo || derecho.regla !== null
    if (!leeAlgo || !contiene(derecho.columnas, columnasDe(filtro))) return []
    const pedidos = cambios.filter(
      (cambio) =>
        (evento === '*' || evento === cambio.evento) && (!filtro || pasan.get(filtro.texto)?.has(cambio)),
    )
    return pedidos.length > 0 ? [{ suscripcion, persona, derecho, cambios: pedidos }] : []
  })
}

/** Asks once for each person, whatever number of screens and subscriptions it has. */
async function leerComoCadaUna(
  base: BaseDatos,
  tabla: Tabla,
  intereses: readonly Interes[],
): Promise<Map<string, Lecturas>> {
  const lectores = new Map<string, { identidad: Identidad; pedidos: Set<Cambio> }>()
  for (const { persona, derecho, cambios } of intereses) {
    if (derecho.leeTodo) continue
    const lector = lectores.get(persona.clave) ?? { identidad: persona.identidad, pedidos: new Set() }
    lectores.set(persona.clave, lector)
    for (const cambio of cambios) lector.pedidos.add(cambio)
  }
  return new Map(
    await Promise.all(
      [...lectores].map(
        async ([clave, { identidad, pedidos }]) =>
          [clave, await lecturasDe(base, tabla, identidad, [...pedidos])] as const,
      ),
    ),
  )
}

/** Null when the listener must not hear of it. */
function vistaDe(
  tabla: Tabla,
  cambio: Cambio,
  { filtro, columnas: pedidas }: Suscripcion,
  derecho: Derecho,
  lee: boolean | undefined,
): Vista | null {
  const columnas = pedidas
    ? derecho.columnas.filter((columna) => pedidas.includes(columna))
    : derecho.columnas
  if (cambio.evento !== 'DELETE') {
    // Whoever may read the row now could perhaps not read it before.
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
