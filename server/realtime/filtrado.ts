import type { Ejecutor } from '../database/base.ts'
import { citar } from '../database/citar.ts'
import type { Cambio, FilaEnTexto } from './cola.ts'
import { condicionSql, type Filtro } from './filtro.ts'
import { nombreSql, type Tabla } from './tabla.ts'

type Cambios = ReadonlySet<Cambio>

const ninguno: Cambios = new Set()

/** The changes whose row each filter lets through, by the filter's text. */
export async function filtrar(
  base: Ejecutor,
  tabla: Tabla,
  filtros: readonly Filtro[],
  cambios: readonly Cambio[],
): Promise<Map<string, Cambios>> {
  if (filtros.length === 0) return new Map()
  try {
    const pasan = await evaluar(
      base,
      tabla,
      filtros,
      cambios.map(({ fila }) => fila),
    )
    return new Map(
      filtros.map(({ texto }, cual) => [
        texto,
        new Set(cambios.filter((_, posicion) => pasan[posicion]?.[cual])),
      ]),
    )
  } catch {
    // A pattern can fail on the text of one row only. It must silence its own subscriber and nobody else.
    if (filtros.length === 1) return new Map(filtros.map(({ texto }) => [texto, ninguno]))
    const porSeparado = await Promise.all(filtros.map((filtro) => filtrar(base, tabla, [filtro], cambios)))
    return new Map(porSeparado.flatMap((resultado) => [...resultado]))
  }
}

/** Fails when a value does not fit its column or a pattern cannot be read. */
export async function comprobarFiltro(base: Ejecutor, tabla: Tabla, filtro: Filtro): Promise<void> {
  await evaluar(base, tabla, [filtro], ['{}'])
  const patrones = filtro.condiciones.flatMap((condicion) =>
    condicion.operador === 'match' || condicion.operador === 'imatch' ? [condicion.valor] : [],
  )
  // Against an empty row a pattern is never looked at.
  if (patrones.length > 0) {
    await base.consultar(`select '' ~ patron from unnest($1::text[]) patron`, [patrones])
  }
}

/** For each row, whether it passes each filter. */
async function evaluar(
  base: Ejecutor,
  tabla: Tabla,
  filtros: readonly Filtro[],
  filas: readonly FilaEnTexto[],
): Promise<boolean[][]> {
  const valores: unknown[] = [listaJson(filas)]
  const ligar = (valor: unknown): string => `$${valores.push(valor)}`
  const tipos = new Map(tabla.columnas.map(({ nombre, tipoSql }) => [nombre, tipoSql]))
  const pruebas = filtros.map(({ condiciones }) => {
    const sql = condiciones.map((condicion) =>
      condicionSql(condicion, citar(condicion.columna), tipos.get(condicion.columna) ?? 'text', ligar),
    )
    return `coalesce(${sql.join(' and ')}, false)`
  })
  const resultado = await base.consultar<{ pasa: boolean[] }>(
    `select array[${pruebas.join(', ')}] as pasa
     from json_array_elements($1::json) with ordinality as cambio (texto, orden)
     cross join lateral json_populate_record(null::${nombreSql(tabla)}, cambio.texto) as fila
     order by cambio.orden`,
    valores,
  )
  return resultado.map(({ pasa }) => pasa)
}

export function listaJson(filas: readonly FilaEnTexto[]): string {
  return `[${filas.join(',')}]`
}
