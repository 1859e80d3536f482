/** Minutes after which a round turns yellow, and red. */
export interface Umbrales {
  readonly amarillo: number
  readonly rojo: number
}

export type EstadoTiempo = 'ok' | 'aviso' | 'tarde'

export const UMBRALES_POR_OMISION: Umbrales = { amarillo: 10, rojo: 15 }

/** The branch's own thresholds; null when they are missing or make no sense. */
export function umbralesDe(
  ajustes: { readonly minutos_amarillo: number | null; readonly minutos_rojo: number | null } | null,
): Umbrales | null {
  const { minutos_amarillo: amarillo, minutos_rojo: rojo } = ajustes ?? {}
  return amarillo && rojo && rojo > amarillo ? { amarillo, rojo } : null
}

export function estadoTiempo(segundos: number, { amarillo, rojo }: Umbrales): EstadoTiempo {
  if (segundos >= rojo * 60) return 'tarde'
  return segundos >= amarillo * 60 ? 'aviso' : 'ok'
}
