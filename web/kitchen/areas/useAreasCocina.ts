/*
 * Loads the areas of a branch together with how many times products name each one, and loads them
 * again when areas or products change. Three requests run side by side: areas, products and PINs.
 * Their answers are joined by area id into one result, so the list and the counts come from the
 * same reading.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroEmpresa, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'

/** The branch's preparation areas and how often products name each, kept as others change them. */
export function useAreasCocina(branchId: string | null) {
  const {
    datos: leidas,
    falla,
    cargar: cargarAreasCocina,
  } = useLectura({
    clave: ['areas-cocina', branchId],
    leer: () => leerAreas(branchId ?? ''),
    activa: branchId !== null,
  })
  // Products are watched as well as areas, because moving a dish to another area changes the
  // counts.
  useRealtimeSubscription(
    [
      { tabla: 'work_areas', filtro: filtroSucursal(branchId) },
      { tabla: 'products', filtro: filtroEmpresa(idEmpresaActual()) },
    ],
    cargarAreasCocina,
    'areas-admin-realtime',
    { activo: branchId !== null },
  )
  return { leidas, falla, cargarAreasCocina }
}

/**
 * Fails without the products, for then every area would seem free to be deleted; without the PINs the areas still show.
 */
async function leerAreas(branchId: string) {
  // One signal serves all three requests, so they share a single time limit.
  const limite = limiteDeEspera()
  const [areas, productos, pines] = await Promise.all([
    clienteBackend
      .from('work_areas')
      .select(
        `id, name, is_active, branch_id, impresora_tipo, impresora_host, impresora_puerto, impresora_nombre,
         impresora_ancho_mm`,
      )
      .eq('branch_id', branchId)
      .order('name')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend.from('products').select('work_area_id, areas_extra').abortSignal(limite).throwOnError(),
    clienteBackend.rpc('kds_pines_admin', { p_branch: branchId }).abortSignal(limite),
  ])
  // The PIN request is the one without throwOnError. If it fails, data is null, the list falls
  // back to empty, and every area gets an empty PIN.
  const { areas: conPin = [] } = (pines.data ?? {}) as { areas?: { id: string; pin_code: string }[] }
  const pinDe = new Map(conPin.map(({ id, pin_code }) => [id, pin_code]))
  return {
    areas: areas.data.map((area): AreaCocina => ({ ...area, pin_code: pinDe.get(area.id) ?? '' })),
    productos: contarPorArea(productos.data),
  }
}

/**
 * A product with "barra" as its area and "parrilla" as an extra adds one to each. Areas nobody
 * names have no entry, so a lookup gives undefined and not 0.
 */
export function contarPorArea(
  productos: readonly Pick<Fila<'products'>, 'work_area_id' | 'areas_extra'>[],
): ReadonlyMap<string, number> {
  const cuenta = new Map<string, number>()
  for (const area of productos.flatMap(({ work_area_id, areas_extra }) => [
    work_area_id,
    ...(areas_extra ?? []),
  ])) {
    // Skips the null of a product without a main area.
    if (area) cuenta.set(area, (cuenta.get(area) ?? 0) + 1)
  }
  return cuenta
}
