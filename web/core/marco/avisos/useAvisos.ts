import { skipToken, type UseQueryResult, useQuery, useQueryClient } from '@tanstack/react-query'
import { filtroEmpresa, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { marcarDominiosVistos } from '@/core/marco/avisos/dominiosVistos.ts'
import {
  leerChecklistsVencidos,
  leerDominiosNuevos,
  leerExistencias,
  leerPedidosSinRepartidor,
  leerPedidosSinVer,
} from '@/core/marco/avisos/leerAvisos.ts'

// The change feed does not tell that a day has ended or that a domain went live.
const REPASO_MS = 10 * 60 * 1000
// Nor that the kitchen has seen nothing of an order, whose guest waits meanwhile.
const REPASO_DE_COCINA_MS = 2 * 60 * 1000

/**
 * What needs the administrator at a branch. Each list has a query of its own, so that the orders of a busy evening
 * do not read the whole stock again.
 */
export function useAvisos(sucursal: string | null, empresa: string | null) {
  const cache = useQueryClient()
  const claveDominios = ['avisos', 'dominios', empresa]

  const existencias = useQuery({
    queryKey: ['avisos', 'existencias', sucursal],
    queryFn: sucursal ? () => leerExistencias(sucursal) : skipToken,
  })
  const pedidos = useQuery({
    queryKey: ['avisos', 'pedidos', sucursal],
    queryFn: sucursal ? () => leerPedidosSinRepartidor(sucursal) : skipToken,
  })
  const sinVer = useQuery({
    queryKey: ['avisos', 'sin-ver', sucursal],
    queryFn: sucursal ? () => leerPedidosSinVer(sucursal) : skipToken,
    refetchInterval: REPASO_DE_COCINA_MS,
  })
  const checklists = useQuery({
    queryKey: ['avisos', 'checklists', sucursal],
    queryFn: sucursal ? () => leerChecklistsVencidos(sucursal) : skipToken,
    refetchInterval: REPASO_MS,
  })
  const dominios = useQuery({
    queryKey: claveDominios,
    queryFn: empresa ? () => leerDominiosNuevos(empresa) : skipToken,
    refetchInterval: REPASO_MS,
  })

  const activo = sucursal !== null
  useRealtimeSubscription(
    [
      { tabla: 'ingredients', filtro: filtroEmpresa(empresa) },
      // A branch may have a minimum of its own.
      { tabla: 'branch_stock', filtro: filtroSucursal(sucursal) },
    ],
    existencias.refetch,
    'admin-notifications-ingredients',
    { activo },
  )
  useRealtimeSubscription(['orders'], pedidos.refetch, 'admin-notifications-orders', {
    activo,
    filtro: filtroSucursal(sucursal),
  })
  useRealtimeSubscription(['checklist_assignments'], checklists.refetch, 'admin-notifications-checklists', {
    activo,
    filtro: filtroSucursal(sucursal),
  })

  return {
    lectura: estadoDeLectura([existencias, pedidos, sinVer, checklists, dominios]),
    agotadas: existencias.data?.agotadas ?? [],
    bajas: existencias.data?.bajas ?? [],
    pedidos: pedidos.data ?? null,
    sinVer: sinVer.data ?? null,
    checklists: checklists.data ?? null,
    dominios: dominios.data ?? [],
    marcarDominiosComoVistos() {
      marcarDominiosVistos(dominios.data ?? [])
      cache.setQueryData(claveDominios, [])
    },
  }
}

/** How far the lists have been read: only a complete reading can say that nothing is pending. */
function estadoDeLectura(consultas: readonly UseQueryResult[]): 'leyendo' | 'incompleta' | 'completa' {
  if (consultas.some(({ isLoading, failureCount }) => isLoading && failureCount === 0)) return 'leyendo'
  const fallida = consultas.some(({ isError, isLoading }) => isError || isLoading)
  return fallida ? 'incompleta' : 'completa'
}
