import { useQueryClient } from '@tanstack/react-query'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroEmpresa } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { type Carta, leerCarta } from '@/menu/carta/leerCarta.ts'

const TABLAS = ['products', 'categories', 'promotions', 'promotion_items']

/** The whole menu, kept as others change it; no `carta` until it was read. */
export function useCarta() {
  const empresa = idEmpresaActual()
  const { currentBranchId: sucursal, loading: buscandoSucursal } = useBranch()
  const cache = useQueryClient()
  const clave = ['menu-admin', empresa, sucursal]
  const {
    datos: carta,
    falla,
    cargar: cargarMenuAdmin,
  } = useLectura({
    clave,
    leer: () => leerCarta(empresa ?? '', sucursal),
    activa: empresa !== null && !buscandoSucursal,
  })
  useRealtimeSubscription(TABLAS, cargarMenuAdmin, 'menu-admin-realtime', {
    filtro: filtroEmpresa(empresa),
    activo: empresa !== null,
  })

  /** Shows a change before the backend has confirmed it. A reading on its way would bring back the old state. */
  async function mostrarCambio(cambiar: (carta: Carta) => Carta): Promise<void> {
    await cache.cancelQueries({ queryKey: clave })
    cache.setQueryData<Carta>(clave, (actual) => actual && cambiar(actual))
  }

  return { carta, falla, cargarMenuAdmin, mostrarCambio }
}
