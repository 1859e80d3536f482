import type { BaseDatos, Ejecutor } from '../database/base.ts'
import { citar } from '../database/citar.ts'
import type { Identidad } from '../identidad.ts'
import type { Cambio } from './cola.ts'
import { listaJson } from './filtrado.ts'
import { cumplen, miraSoloLaFila } from './regla.ts'
import { nombreSql, type Tabla } from './tabla.ts'

/** Whether a person may read the row of a change. What cannot be told is missing. */
export type Lecturas = ReadonlyMap<Cambio, boolean>

/**
 * Asks the table's policies as that person. Rows that are no longer there, or no longer in its reach, are judged
 * as they were written down.
 */
export async function lecturasDe(
  base: BaseDatos,
  tabla: Tabla,
  identidad: Identidad,
  cambios: readonly Cambio[],
): Promise<Lecturas> {
  const lecturas = new Map<Cambio, boolean>()
  const { regla } = tabla.derechos[identidad.rol]
  if (regla === null) return lecturas
  const concluyente = miraSoloLaFila(
    regla,
    tabla.columnas.map(({ nombre }) => nombre),
  )
  await base
    .comoPersona(identidad, async (tx) => {
      const vivos = cambios.filter(({ evento }) => evento !== 'DELETE')
      for (const cambio of await alAlcance(tx, tabla, vivos)) lecturas.set(cambio, true)
      const resto = cambios.filter((cambio) => !lecturas.has(cambio))
      if (resto.length === 0) return
      const legibles = await cumplen(tx, tabla, regla, resto)
      for (const cambio of resto) {
        if (legibles.has(cambio)) lecturas.set(cambio, true)
        else if (concluyente) lecturas.set(cambio, false)
      }
    })
    // A policy may refuse by an error, and names in its text may be out of the person's reach.
    .catch(() => {})
  return lecturas
}

/** The changes whose row the person finds in the table. */
async function alAlcance(persona: Ejecutor, tabla: Tabla, cambios: readonly Cambio[]): Promise<Cambio[]> {
  const clave = tabla.columnas.filter(({ esClave }) => esClave).map(({ nombre }) => citar(nombre))
  if (cambios.length === 0 || clave.length === 0) return []
  const ordenes = await persona.consultar<{ orden: number }>(
    `select cambio.orden::int as orden
     from json_array_elements($1::json) with ordinality as cambio (texto, orden)
     cross join lateral json_populate_record(null::${nombreSql(tabla)}, cambio.texto) as buscada
     join ${nombreSql(tabla)} as fila on ${clave.map((columna) => `fila.${columna} = buscada.${columna}`).join(' and ')}`,
    [listaJson(cambios.map(({ fila }) => fila))],
  )
  return ordenes.flatMap(({ orden }) => cambios[orden - 1] ?? [])
}
