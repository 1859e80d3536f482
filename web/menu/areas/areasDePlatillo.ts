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
