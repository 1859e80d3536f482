interface AreaDeEstacion {
  readonly id: string
  readonly name: string
}

/** What a kitchen's screen was opened as: it sees every round, crosses dishes off, or cooks those of one area. */
export type Estacion = (
  | {
      readonly modo: 'general' | 'expedidor'
      /** The branch's only area, whose screen finishes dishes as long as no expeditor has a PIN. */
      readonly unicaArea?: AreaDeEstacion
    }
  | { readonly modo: 'area'; readonly area: AreaDeEstacion }
) & {
  /** No screen of the branch can say that a dish is ready. */
  readonly sinExpedidor: boolean
}

/**
 * The area by which a station chooses what it shows of a round; null where it shows all. The screen of an only area also
 * hands out what leaves the house, and a bottled beer belongs in the bag; at a table whoever serves it fetches it.
 */
export function areaQueFiltra(
  estacion: Estacion,
  { table_id, is_takeaway }: { readonly table_id: string | null; readonly is_takeaway: boolean },
): string | null {
  if (estacion.modo === 'area') return estacion.area.id
  return (table_id && !is_takeaway && estacion.unicaArea?.id) || null
}

/** The backend's answer to a PIN or a token; null when it opens nothing. */
export function leerEstacion(respuesta: unknown): Estacion | null {
  if (typeof respuesta !== 'object' || respuesta === null) return null
  const { modo, area_id, area_nombre, sin_expedidor } = respuesta as Record<string, unknown>
  const sinExpedidor = sin_expedidor === true && modo !== 'expedidor'
  const area = typeof area_id === 'string' && {
    id: area_id,
    name: typeof area_nombre === 'string' ? area_nombre : 'Área',
  }
  if (modo === 'area' && area) return { modo, sinExpedidor, area }
  return {
    modo: modo === 'expedidor' ? modo : 'general',
    sinExpedidor,
    ...(area && { unicaArea: area }),
  }
}
