import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import { conRecibidos, type Entrega } from '@/service/reparto/Entrega.ts'
import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Read again this often, since the feed does not tell a driver that a delivery is now somebody else's. */
const ENTRE_REPASOS_MS = 60_000

export interface Entregas {
  /** Null when nobody can tell what there is to deliver. */
  readonly entregas: readonly Entrega[] | null
  /** What the device remembered when the page was opened. */
  readonly recordadas: readonly Entrega[]
  readonly cargando: boolean
  /**
   * Reads the deliveries anew. Until they are here, the presses that the backend has just taken must not look undone.
   */
  readonly recargar: (recibidos: readonly EstadoPorEnviar[]) => void
}

/**
 * What this driver has to deliver, in order, as the tills change it. The device keeps a copy: a driver who closed the page
 * on the road still has to know where to go.
 */
export function useEntregas(userId: string | undefined): Entregas {
  const consultas = useQueryClient()
  const clave = useMemo(() => ['entregas', userId], [userId])
  const { data, error, errorUpdatedAt, isPending, refetch } = useQuery({
    queryKey: clave,
    queryFn: userId ? () => leerEntregas(userId) : skipToken,
    retry: false,
    refetchInterval: ({ state }) => state.data !== undefined && ENTRE_REPASOS_MS,
  })

  useEffect(() => {
    if (userId && data) void guardarCopia(claveDeCopia(userId), data)
  }, [data, userId])
  const [recordadas, setRecordadas] = useState<readonly Entrega[]>([])
  useEffect(() => {
    if (!userId) return
    void leerCopia<readonly Entrega[]>(claveDeCopia(userId)).then((copia) => {
      setRecordadas(copia ?? [])
      consultas.setQueryData<readonly Entrega[]>(clave, (actuales) => actuales ?? copia)
    })
  }, [consultas, clave, userId])

  const alFallar = useEffectEvent(() => {
    if (!error) return
    console.error('Error fetching deliveries:', error)
    // On the road the network is gone at every corner: the screen says it once, without a message each time.
    if (data && esErrorDeRed(error)) return
    avisar.error('Error', { descripcion: 'No se pudieron cargar las entregas' })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each failure counts, also one like the last
  useEffect(() => alFallar(), [errorUpdatedAt])

  useRealtimeSubscription(
    // The till may take the money while he rides: at the door he would ask for it again.
    ['delivery_assignments', 'orders'],
    () => {
      console.info('Delivery assignment changed, refetching...')
      return refetch()
    },
    'driver-deliveries',
    { filtro: `driver_id=eq.${userId}`, activo: userId !== undefined },
  )

  return {
    entregas: data ?? null,
    recordadas,
    cargando: isPending,
    recargar: (recibidos) => {
      consultas.setQueryData<readonly Entrega[]>(clave, (leidas) => leidas && conRecibidos(leidas, recibidos))
      void refetch()
    },
  }
}

const claveDeCopia = (userId: string) => `entregas:${userId}`

/** Of all his branches: whichever his phone stands on, the food waits for him. */
async function leerEntregas(userId: string): Promise<readonly Entrega[]> {
  const { data } = await clienteBackend
    .from('delivery_assignments')
    .select(
      `id, branch_id, status, started_at, order:orders!inner (id, customer_name, customer_phone, customer_address, delivery_lat,
      delivery_lng, total, discount_amount, paid_online, status, payment_method, notes, order_number,
      order_items (id, product_name, quantity, notes), order_payments (metodo, monto))`,
    )
    .eq('driver_id', userId)
    .in('status', ['assigned', 'en_route'])
    .order('delivery_sequence', { ascending: true, nullsFirst: false })
    .order('assigned_at')
    .order('orden', { referencedTable: 'order.order_items' })
    .throwOnError()
  return data
}
