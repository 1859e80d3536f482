import type { Ejecutor } from '../database/base.ts'
import { citar } from '../database/citar.ts'
import type { Cambio, FilaEnTexto } from './cola.ts'
import { type Condicion, condicionSql, type Filtro } from './filtro.ts'
import { nombreSql, type Tabla } from './tabla.ts'

/** A change that somebody may know of, and the filter through which he wants to hear it. */
interface Prueba {
  readonly filtro: Filtro | null
  readonly cambio: Cambio
}

/** Those of the `Prueba`s whose filter lets the changed row through. */
export async function filtrar<P extends Prueba>(
  base: Ejecutor,
  tabla: Tabla,
  pruebas: readonly P[],
): Promise<P[]> {
  const celdas = pruebas.flatMap((prueba) =>
    (prueba.filtro?.condiciones ?? []).map((condicion) => ({ prueba, condicion })),
  )
  // One statement for each kind of condition: however many filters there are, they ask few different things.
  const porClase = Map.groupBy(celdas, ({ condicion }) => `${condicion.operador} ${condicion.columna}`)
  const fuera = new Set<P>()
  for (const iguales of porClase.values()) {
    const pasan = await evaluar(base, tabla, iguales)
    iguales.forEach(({ prueba }, cual) => {
      if (!pasan.has(cual)) fuera.add(prueba)
    })
  }
  return pruebas.filter((prueba) => !fuera.has(prueba))
}

/** The places of the conditions that hold. All of them compare the same column in the same way. */
async function evaluar(
  base: Ejecutor,
  tabla: Tabla,
  celdas: readonly { readonly prueba: Prueba; readonly condicion: Condicion }[],
): Promise<Set<number>> {
  const [primera] = celdas
  if (!primera) return new Set()
  const cambios = [...new Set(celdas.map(({ prueba }) => prueba.cambio))]
  const lugares = new Map(cambios.map((cambio, lugar) => [cambio, lugar + 1]))
  const condicion = condicionSql(
    primera.condicion,
    'fila.celda',
    tipoDe(tabla, primera.condicion),
    'prueba.valor',
  )
  const pasan = await base.consultar<{ orden: number }>(
    `with fila as materialized (
       select c.lugar, r.${citar(primera.condicion.columna)} as celda
       from json_array_elements($1::json) with ordinality as c (texto, lugar)
       cross join lateral json_populate_record(null::${nombreSql(tabla)}, c.texto) as r
     )
     select prueba.orden::int as orden
     from unnest($2::int[], $3::text[]) with ordinality as prueba (lugar, valor, orden)
     join fila on fila.lugar = prueba.lugar
     where ${condicion}`,
    [
      listaJson(cambios.map(({ fila }) => fila)),
      celdas.map(({ prueba }) => lugares.get(prueba.cambio)),
      celdas.map((celda) => celda.condicion.valor),
    ],
  )
  return new Set(pasan.map(({ orden }) => orden - 1))
}

/** Fails when a value does not fit its column, or the column's type cannot be compared. */
export async function comprobarFiltro(base: Ejecutor, tabla: Tabla, filtro: Filtro): Promise<void> {
  for (const condicion of filtro.condiciones) {
    const tipo = tipoDe(tabla, condicion)
    const celda = condicion.operador === 'in' ? `($1::text::${tipo}[])[1]` : `$1::text::${tipo}`
    await base.consultar(`select ${condicionSql(condicion, celda, tipo, '$1::text')}`, [condicion.valor])
  }
}

const tipoDe = ({ columnas }: Tabla, { columna }: Condicion): string =>
  columnas.find(({ nombre }) => nombre === columna)?.tipoSql ?? 'text'

export function listaJson(filas: readonly FilaEnTexto[]): string {
  return `[${filas.join(',')}]`
}
