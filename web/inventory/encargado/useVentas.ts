import { useQueryClient } from '@tanstack/react-query'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { type CambioDeTabla, useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { pedidosQueCambiaron } from '@/core/pedidos/pedidosQueCambiaron.ts'
import { useJornada } from '@/core/sucursal/useJornada.ts'
import { leerVentas, type PedidoEncargado } from '@/inventory/encargado/leerVentas.ts'
import type { Periodo } from '@/inventory/encargado/periodoEncargado.ts'

/** The most orders that are read anew by name; for more, reading all of them is no more work. */
const MUCHOS = 50

/** A branch's sales of the period, kept as tills and tables change them. */
export function useVentas(branchId: string | null, periodo: Periodo) {
  // Part of the key: a panel left open overnight would show yesterday's sales as today's until the first order of the
  // day.
  const hoy = useJornada()
  const consultas = useQueryClient()
  const clave = ['encargado-ventas', branchId, periodo, hoy]
  const lectura = useLectura({
    clave,
    leer: () => leerVentas(branchId ?? '', periodo),
    alFallar: 'No se pudieron leer las ventas',
    activa: branchId !== null,
  })
  const { datos: pedidos, cargar } = lectura

  /**
   * Reads anew only the orders that have changed: on a busy evening that is every second, and one order out of
   * hundreds.
   */
  async function ponerAlDia(cambios: readonly CambioDeTabla[]): Promise<void> {
    const cambiados = pedidosQueCambiaron(cambios, pedidos?.map(comoAbierto) ?? [])
    if (cambiados?.size === 0) return
    // A whole reading that is under way may have begun before the change, so it is begun anew.
    if (!cambiados || cambiados.size > MUCHOS || !pedidos || consultas.isFetching({ queryKey: clave }) > 0) {
      await cargar()
      return
    }
    try {
      const leidos = await leerVentas(branchId ?? '', periodo, cambiados)
      consultas.setQueryData<readonly PedidoEncargado[]>(clave, (actuales) => [
        ...(actuales ?? []).filter(({ id }) => !cambiados.has(id)),
        ...leidos,
      ])
    } catch {
      // `cargar` goes on trying, and the screen says so meanwhile.
      await cargar()
    }
  }
  useRealtimeSubscription(['orders', 'order_items'], cargar, 'encargado-realtime', {
    filtro: filtroSucursal(branchId),
    activo: branchId !== null,
    onCambios: ponerAlDia,
  })
  return lectura
}

const comoAbierto = ({ id, items }: PedidoEncargado) => ({
  id,
  order_items: items.map((renglon) => ({ id: renglon.id, batch_id: null })),
})
