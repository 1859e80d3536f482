import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroEmpresa } from '@/core/cambios/suscripciones.ts'
import { type CambioDeTabla, useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { hallarClientes, leerClientes, leerLibro, leerRecientes } from '@/ordering/clientes/leerClientes.ts'
import { avisar } from '@/ui/avisos.tsx'

const CLAVE = ['libro-de-clientes']
const MUCHOS = 100
const BUSQUEDA_MINIMA = 3

/**
 * The restaurant's customers. What changes is read anew by itself: the whole book would take its list away from somebody
 * who is just looking for a caller. Until a large one has arrived, `hallados` are those whom the search finds in it, or, where
 * nothing has been chosen yet (`sinElegir`), its first page.
 */
export function useLibroDeClientes(busqueda: string, sinElegir: boolean) {
  const cache = useQueryClient()
  const { datos: clientes, falla, cargar } = useLectura({ clave: CLAVE, leer: leerLibro })
  useEffect(() => {
    if (falla) avisar.error('Error', { descripcion: 'No se pudieron cargar los clientes' })
  }, [falla])

  const esperando = !clientes && (sinElegir || busqueda.length >= BUSQUEDA_MINIMA)
  const { data: hallados } = useQuery({
    queryKey: ['clientes-hallados', busqueda],
    queryFn: () => (sinElegir ? leerRecientes() : hallarClientes(busqueda)),
    enabled: esperando,
    gcTime: 0,
  })

  async function releer(ids: readonly string[]): Promise<void> {
    try {
      const leidos = await leerClientes(ids)
      cache.setQueryData<readonly Cliente[]>(CLAVE, (libro) => libro && ponerAlDia(libro, ids, leidos))
    } catch {
      await cargar()
    }
  }

  const { company } = useTenant()
  useRealtimeSubscription(['customers'], () => cargar(), 'clientes-realtime', {
    filtro: filtroEmpresa(company?.id),
    activo: company !== null,
    onCambios(cambios) {
      const ids = clientesQueCambiaron(cambios)
      return ids && ids.length <= MUCHOS ? releer(ids) : cargar()
    },
  })
  return { clientes, hallados: esperando ? hallados : undefined, falla, releer }
}

/** Null when a change does not say whom it concerns. */
function clientesQueCambiaron(cambios: readonly CambioDeTabla[]): readonly string[] | null {
  const ids = cambios.map(({ cambio }) => (cambio.eventType === 'DELETE' ? cambio.old : cambio.new).id)
  return ids.every((id) => typeof id === 'string') ? [...new Set(ids)] : null
}

/** The book with these customers as they are now; those of them that were not found are gone. */
export function ponerAlDia(
  libro: readonly Cliente[],
  ids: readonly string[],
  leidos: readonly Cliente[],
): readonly Cliente[] {
  const ahora = new Map(leidos.map((cliente) => [cliente.id, cliente]))
  const conocidos = new Set(libro.map(({ id }) => id))
  return [
    ...libro.flatMap((cliente) => (ids.includes(cliente.id) ? (ahora.get(cliente.id) ?? []) : cliente)),
    ...leidos.filter(({ id }) => !conocidos.has(id)),
  ]
}
