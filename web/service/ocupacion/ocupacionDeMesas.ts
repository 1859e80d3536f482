export interface OcupacionMesa {
  readonly tableId: string
  readonly orderCount: number
  /** The area's part of all table orders, in whole per cent. */
  readonly percentage: number
}

export interface OcupacionZona {
  readonly name: string
  readonly count: number
  readonly percentage: number
}

export interface Ocupacion {
  readonly tables: readonly OcupacionMesa[]
  /** The most used first. */
  readonly areas: readonly OcupacionZona[]
}

const SIN_ZONA = 'Sin zona'

/** How much each table and each area was used, by the paid orders of each table. */
export function ocupacionDeMesas(
  pedidos: readonly { readonly table_id: string | null }[],
  mesas: readonly { readonly id: string; readonly floor_plan_area_id: string | null }[],
  zonas: readonly { readonly id: string; readonly name: string }[],
): Ocupacion {
  const porMesa = new Map<string | null, number>()
  for (const { table_id } of pedidos) porMesa.set(table_id, (porMesa.get(table_id) ?? 0) + 1)
  // Orders of tables that are gone count here, too: they were as many guests.
  const porciento = (cuantos: number) => Math.round((cuantos / (pedidos.length || 1)) * 100)

  const nombres = new Map(zonas.map(({ id, name }) => [id, name]))
  const porZona = new Map<string, number>()
  const tables = mesas.map(({ id, floor_plan_area_id }) => {
    const orderCount = porMesa.get(id) ?? 0
    const zona = nombres.get(floor_plan_area_id ?? '') ?? SIN_ZONA
    porZona.set(zona, (porZona.get(zona) ?? 0) + orderCount)
    return { tableId: id, orderCount, percentage: porciento(orderCount) }
  })
  const areas = [...porZona]
    .map(([name, count]) => ({ name, count, percentage: porciento(count) }))
    .sort((una, otra) => otra.count - una.count)
  return { tables, areas }
}
