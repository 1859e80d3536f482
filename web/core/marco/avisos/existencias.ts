/** An ingredient of the branch, with the amount from which on it is to be bought. */
interface Existencia {
  readonly id: string
  readonly nombre: string
  readonly unidad: string
  readonly cantidad: number
  readonly minimo: number
}

interface FilaDeExistencia {
  readonly current_stock: number
  readonly min_stock_alert: number | null
  readonly ingredient: {
    readonly id: string
    readonly name: string
    readonly unit: string
    readonly min_stock_alert: number | null
  } | null
}

/** What has run out and what runs low. An ingredient without a minimum is watched by nobody, even at nothing. */
export function existenciasPorReponer(filas: readonly FilaDeExistencia[]): {
  agotadas: Existencia[]
  bajas: Existencia[]
} {
  const vigiladas = filas.flatMap(({ current_stock, min_stock_alert, ingredient }): Existencia[] => {
    if (!ingredient) return []
    const minimo =
      min_stock_alert && min_stock_alert > 0 ? min_stock_alert : (ingredient.min_stock_alert ?? 0)
    if (minimo <= 0) return []
    const { id, name: nombre, unit: unidad } = ingredient
    return [{ id, nombre, unidad, cantidad: current_stock, minimo }]
  })
  return {
    agotadas: vigiladas.filter(({ cantidad }) => cantidad <= 0),
    bajas: vigiladas.filter(({ cantidad, minimo }) => cantidad > 0 && cantidad <= minimo),
  }
}
