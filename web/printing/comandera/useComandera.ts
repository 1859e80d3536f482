import { useQuery, useQueryClient } from '@tanstack/react-query'
import { cargarAjusteComandera } from '@/printing/comandera/cargarAjusteComandera.ts'

const CLAVE = 'tavrix-comandera'

/** The branch's settings for kitchen tickets. `ajuste` is null while none were ever read, which does not mean "off". */
export function useComandera(branchId: string | null | undefined) {
  const consultas = useQueryClient()
  const { data: ajuste = null, isLoading: cargando } = useQuery({
    queryKey: [CLAVE, branchId],
    queryFn: () => cargarAjusteComandera(branchId ?? ''),
    enabled: Boolean(branchId),
    staleTime: 60_000,
    refetchInterval: 300_000,
    // A till prints behind other windows too, and must not go on at a printer that was replaced.
    refetchIntervalInBackground: true,
  })
  return {
    ajuste,
    cargando,
    usaComandera: ajuste?.usa === true,
    anchoMm: ajuste?.anchoMm ?? 80,
    general: ajuste?.general ?? null,
    areas: ajuste?.areas ?? SIN_AREAS,
    refrescar: () => consultas.invalidateQueries({ queryKey: [CLAVE] }),
  } as const
}

const SIN_AREAS = [] as const
