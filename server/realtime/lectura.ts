import type { Ejecutor } from '../database/base.ts'
import { citar } from '../database/citar.ts'
import type { RolDeBase } from '../identidad.ts'
import type { Cambio } from './cola.ts'
import { listaJson } from './filtrado.ts'
import type { Persona } from './persona.ts'
import { miraSoloLaFila } from './regla.ts'
import { nombreSql, type Tabla } from './tabla.ts'

/** Whether a person may read the row of a change. What cannot be told is missing. */
export type Lecturas = ReadonlyMap<Cambio, boolean>

const ninguna: Lecturas = new Map()

/**
 * Asks the table's policies as each of the people, by their keys. A row is judged as it was written down: by now it
 * may be gone, or have come into the reach of somebody who must not know what it was.
 */
export async function lecturasDe(
  base: Ejecutor,
  tabla: Tabla,
  personas: readonly Persona[],
  cambios: readonly Cambio[],
): Promise<ReadonlyMap<string, Lecturas>> {
  const porClave = new Map<string, Lecturas>()
  const porRol = Map.groupBy(personas, ({ rol }) => rol)
  for (const [rol, suyas] of porRol) {
    const unicas = [...new Map(suyas.map((persona) => [persona.clave, persona])).values()]
    const lecturas = await comoRol(base, tabla, rol, unicas, cambios)
    unicas.forEach(({ clave }, cual) => {
      porClave.set(clave, lecturas[cual] ?? ninguna)
    })
  }
  return porClave
}

async function comoRol(
  base: Ejecutor,
  tabla: Tabla,
  rol: RolDeBase,
  personas: readonly Persona[],
  cambios: readonly Cambio[],
): Promise<Lecturas[]> {
  const { leeTodo, regla } = tabla.derechos[rol]
  if (leeTodo || regla === null) {
    return personas.map(() => new Map(cambios.map((cambio) => [cambio, leeTodo])))
  }
  const columnas = tabla.columnas.map(({ nombre }) => nombre)
  const alias = `${citar(tabla.nombre)} (${[...columnas, '·'].map(citar).join(', ')})`
  const legibles = await base.consultar<{ persona: number; fila: number }>(
    `select * from realtime.legibles(
       (select array_agg(fila order by c.lugar)
        from json_array_elements($1::json) with ordinality as c (texto, lugar)
        cross join lateral json_populate_record(null::${nombreSql(tabla)}, c.texto) as fila),
       $2, $3, $4, $5::text[]::json[])`,
    [listaJson(cambios.map(({ fila }) => fila)), alias, regla, rol, personas.map(({ clave }) => clave)],
  )
  const concluyente = miraSoloLaFila(regla, columnas)
  const lecturas = personas.map(
    ({ equipo }) =>
      new Map(
        cambios.flatMap((cambio): [Cambio, boolean][] =>
          // Rows that a policy looks up may have been deleted together with this one. A team's are no stranger's business.
          cambio.evento === 'DELETE' && !concluyente && (equipo !== null || cambio.equipo === null)
            ? []
            : [[cambio, false]],
        ),
      ),
  )
  for (const { persona, fila } of legibles) {
    const cambio = cambios[fila - 1]
    if (cambio) lecturas[persona - 1]?.set(cambio, true)
  }
  return lecturas
}
