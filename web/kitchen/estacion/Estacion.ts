/** What a kitchen's screen was opened as: it sees every round, crosses dishes off, or cooks those of one area. */
export type Estacion = (
  | {
      readonly modo: 'general' | 'expedidor'
      /** The branch's only area, whose screen finishes dishes as long as no expeditor has a PIN. */
      readonly nombre?: string
    }
  | { readonly modo: 'area'; readonly area: { readonly id: string; readonly name: string } }
) & {
  /** No screen of the branch can say that a dish is ready. */
  readonly sinExpedidor: boolean
}

/** The backend's answer to a PIN or a token; null when it opens nothing. */
export function leerEstacion(respuesta: unknown): Estacion | null {
  if (typeof respuesta !== 'object' || respuesta === null) return null
  const { modo, area_id, area_nombre, sin_expedidor } = respuesta as Record<string, unknown>
  const sinExpedidor = sin_expedidor === true && modo !== 'expedidor'
  if (modo === 'area' && typeof area_id === 'string') {
    return {
      modo,
      sinExpedidor,
      area: { id: area_id, name: typeof area_nombre === 'string' ? area_nombre : 'Área' },
    }
  }
  return {
    modo: modo === 'expedidor' ? modo : 'general',
    sinExpedidor,
    ...(typeof area_nombre === 'string' && { nombre: area_nombre }),
  }
}
