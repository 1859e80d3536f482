import type { Ejecutor } from '../database/base.ts'
import { citar } from '../database/citar.ts'
import type { Cambio } from './cola.ts'
import { listaJson } from './filtrado.ts'
import { nombreSql, type Tabla } from './tabla.ts'

/** The changes whose row, as it was written down, satisfies the rule. Runs as the person that the rule judges. */
export async function cumplen(
  persona: Ejecutor,
  tabla: Tabla,
  regla: string,
  cambios: readonly Cambio[],
): Promise<Set<Cambio>> {
  const ordenes = await persona.consultar<{ orden: number }>(
    `select cambio.orden::int as orden
     from json_array_elements($1::json) with ordinality as cambio (texto, orden)
     where exists (
       select from json_populate_record(null::${nombreSql(tabla)}, cambio.texto) as ${citar(tabla.nombre)}
       where ${regla})`,
    [listaJson(cambios.map(({ fila }) => fila))],
  )
  return new Set(ordenes.flatMap(({ orden }) => cambios[orden - 1] ?? []))
}

const piezas = /'(?:[^']|'')*'|(?:[\w$]+|"(?:[^"]|"")*")\(?|[()]/g

/**
 * Whether a rule decides by the row's own values and by who asks. One that looks other rows up by those values
 * may refuse a deleted row for no other reason than that they went with it.
 */
export function miraSoloLaFila(regla: string, columnas: readonly string[]): boolean {
  const enLlamada: boolean[] = []
  for (const [pieza] of regla.matchAll(piezas)) {
    if (pieza.endsWith('(')) enLlamada.push(pieza !== '(' || enLlamada.at(-1) === true)
    else if (pieza === ')') enLlamada.pop()
    else if (pieza === 'FROM') return false
    else if (enLlamada.at(-1) && columnas.includes(pieza.replace(/^"|"$/g, ''))) return false
  }
  return true
}
