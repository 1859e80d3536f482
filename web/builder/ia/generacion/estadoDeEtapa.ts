import type { EtapaIA } from '../../../../supabase/functions/_comun/BorradorIA.ts'

/** A stage that takes longer was left by whoever was at it. */
export const ETAPA_ATASCADA_MS = 180_000

export interface EstadoDeEtapa {
  readonly estado: EtapaIA['estado']
  readonly error: string | null
}

/** How a stage stands at the moment `ahora`. `rechazo` is what the backend said when it refused to begin with it. */
export function estadoDeEtapa(etapa: EtapaIA | undefined, ahora: number, rechazo?: string): EstadoDeEtapa {
  if (!etapa) return { estado: 'pendiente', error: null }
  const { estado, inicio, error } = etapa
  if (rechazo !== undefined && estado !== 'listo' && estado !== 'generando')
    return { estado: 'error', error: rechazo }
  if (estado === 'generando' && ahora - Date.parse(inicio ?? '') > ETAPA_ATASCADA_MS)
    return { estado: 'error', error: 'Este paso se quedó a medias. Vuelve a intentarlo.' }
  if (estado === 'error') return { estado, error: error || 'No se pudo completar este paso.' }
  return { estado, error: null }
}
