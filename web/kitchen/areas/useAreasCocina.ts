import { useCallback, useEffect, useRef, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { filtroEmpresa, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'

interface AreasCocina {
  readonly branchId: string
  readonly areas: readonly AreaCocina[]
  /** How often products name an area, by its id; null while that could not be read. */
  readonly productos: ReadonlyMap<string, number> | null
}

/** The branch's preparation areas, kept as others change them; null until they were read. */
export function useAreasCocina(branchId: string | null) {
  const [leidas, setLeidas] = useState<AreasCocina | null>(null)
  const [fallo, setFallo] = useState(false)
  const ultimaCarga = useRef(0)

  const cargarAreasCocina = useCallback(async () => {
    const estaCarga = ++ultimaCarga.current
    if (!branchId) return
    const { areas, productos } = await leer(branchId)
    if (estaCarga !== ultimaCarga.current) return
    setFallo(!areas)
    setLeidas((previas) => {
      const suyas = previas?.branchId === branchId ? previas : null
      // What could not be read stays as it was.
      if (!areas && !suyas) return previas
      return {
        branchId,
        areas: areas ?? suyas?.areas ?? [],
        productos: productos ?? suyas?.productos ?? null,
      }
    })
  }, [branchId])
  useEffect(() => void cargarAreasCocina(), [cargarAreasCocina])
  useRealtimeSubscription(
    [
      { tabla: 'work_areas', filtro: filtroSucursal(branchId) },
      { tabla: 'products', filtro: filtroEmpresa(idEmpresaActual()) },
    ],
    cargarAreasCocina,
    'areas-admin-realtime',
    { activo: branchId !== null },
  )
  const actuales = leidas?.branchId === branchId ? leidas : null
  useReintento(fallo && !actuales, cargarAreasCocina)
  return { leidas: actuales, fallo, cargarAreasCocina }
}

async function leer(branchId: string) {
  const limite = limiteDeEspera(true)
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
      .abortSignal(limite),
    clienteBackend.from('products').select('work_area_id, areas_extra').abortSignal(limite),
    clienteBackend.rpc('kds_pines_admin', { p_branch: branchId }).abortSignal(limite),
  ])
  const { areas: conPin = [] } = (pines.data ?? {}) as { areas?: { id: string; pin_code: string }[] }
  const pinDe = new Map(conPin.map(({ id, pin_code }) => [id, pin_code]))
  return {
    areas: areas.data?.map((area) => ({ ...area, pin_code: pinDe.get(area.id) ?? '' })),
    productos: productos.data && contarPorArea(productos.data),
  }
}

export function contarPorArea(
  productos: readonly Pick<Fila<'products'>, 'work_area_id' | 'areas_extra'>[],
): ReadonlyMap<string, number> {
  const cuenta = new Map<string, number>()
  for (const area of productos.flatMap(({ work_area_id, areas_extra }) => [
    work_area_id,
    ...(areas_extra ?? []),
  ])) {
    if (area) cuenta.set(area, (cuenta.get(area) ?? 0) + 1)
  }
  return cuenta
}
