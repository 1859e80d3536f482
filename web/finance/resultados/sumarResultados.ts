/*
 * Merges branch results field by field: amounts are added and rounded to cents, lists are joined,
 * and dates and day counts follow rules of their own.
 */
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { CAMPOS_SUMADOS, type ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

/** The results of several branches as one: the dates are the first one's. Null for none. */
export function sumarResultados(varios: readonly ResultadosPeriodo[]): ResultadosPeriodo | null {
  const [primero, ...resto] = varios
  // A single result is returned itself, not a copy; below this line there are at least two.
  if (!primero || resto.length === 0) return primero ?? null

  // Rounding removes what floating point leaves behind: 0.1 + 0.2 becomes 0.3.
  const sumar = (valores: readonly number[]) =>
    redondearCentavos(valores.reduce((suma, valor) => suma + valor, 0))
  const otros_gastos: Record<string, number> = {}
  for (const [categoria, monto] of varios.flatMap((uno) => Object.entries(uno.otros_gastos))) {
    otros_gastos[categoria] = sumar([otros_gastos[categoria] ?? 0, monto])
  }
  // Branches without a first expense drop out here; the rest sort as text, which for `YYYY-MM-DD`
  // is by date.
  const primeros = varios.flatMap(({ primer_gasto }) => primer_gasto ?? [])
  const confianza = varios.map(({ confiabilidad }) => confiabilidad)
  // The first branch is spread first, so whatever is not replaced below keeps its value.
  return {
    ...primero,
    ...(Object.fromEntries(
      CAMPOS_SUMADOS.map((campo) => [campo, sumar(varios.map((uno) => uno[campo]))]),
    ) as Pick<ResultadosPeriodo, (typeof CAMPOS_SUMADOS)[number]>),
    otros_gastos,
    fijos_pendientes: varios.flatMap(({ fijos_pendientes }) => fijos_pendientes),
    primer_gasto: primeros.toSorted()[0] ?? null,
    confiabilidad: {
      // Not added up: the same days passed in all branches.
      dias_con_gastos: Math.max(...confianza.map(({ dias_con_gastos }) => dias_con_gastos)),
      dias_con_venta: Math.max(...confianza.map(({ dias_con_venta }) => dias_con_venta)),
      cortes_con_diferencia: sumar(confianza.map(({ cortes_con_diferencia }) => cortes_con_diferencia)),
    },
  }
}
