import type { Fila } from '@/core/backend/Fila.ts'

/** Where a dish is made: its main area and the others. Products belong to all branches, areas to one each. */
export type DestinoPlatillo = Pick<Fila<'products'>, 'work_area_id' | 'areas_extra' | 'no_va_a_cocina'>

/** Stands among the areas for a dish that nobody makes, such as a bottle. */
export const NO_VA = 'no-va-a-cocina'

export function areasDePlatillo({ work_area_id, areas_extra }: DestinoPlatillo): string[] {
  return [work_area_id, ...(areas_extra ?? [])].filter((id): id is string => Boolean(id))
}

/** The branch's areas that make a dish; `NO_VA` alone when the dish goes to no kitchen. */
export function seleccionDePlatillo(platillo: DestinoPlatillo, deSucursal: ReadonlySet<string>): string[] {
  const areas = areasDePlatillo(platillo).filter((id) => deSucursal.has(id))
  return areas.length === 0 && platillo.no_va_a_cocina ? [NO_VA] : areas
}

export function alternarSeleccion(seleccion: readonly string[], elegida: string): string[] {
  if (elegida === NO_VA) return seleccion.includes(NO_VA) ? [] : [NO_VA]
  const areas = seleccion.filter((id) => id !== NO_VA)
  return areas.includes(elegida) ? areas.filter((id) => id !== elegida) : [...areas, elegida]
}

export function mismaSeleccion(una: readonly string[], otra: readonly string[]): boolean {
  return una.length === otra.length && una.every((id) => otra.includes(id))
}

/** What to store of a selection in one branch. The areas of the other branches stay as they are. */
export function destinoConSeleccion(
  platillo: DestinoPlatillo,
  seleccion: readonly string[],
  deSucursal: ReadonlySet<string>,
): DestinoPlatillo {
  const ajenas = areasDePlatillo(platillo).filter((id) => !deSucursal.has(id))
  const noVa = seleccion.includes(NO_VA)
  const areas = [...(noVa ? [] : seleccion), ...ajenas]
  const principal = ajenas.find((id) => id === platillo.work_area_id) ?? areas[0] ?? null
  return {
    work_area_id: principal,
    areas_extra: areas.filter((id) => id !== principal),
    no_va_a_cocina: noVa || (seleccion.length > 0 && platillo.no_va_a_cocina),
  }
}

/**
 * `destinoConSeleccion` where people choose a single area: it takes the place of the branch's first one. Null takes all
 * the branch's areas out.
 */
export function destinoConArea(
  platillo: DestinoPlatillo,
  area: string | null,
  deSucursal: ReadonlySet<string>,
): DestinoPlatillo {
  const [, ...otras] = seleccionDePlatillo(platillo, deSucursal)
  return destinoConSeleccion(platillo, area ? [...new Set([area, ...otras])] : [], deSucursal)
}
