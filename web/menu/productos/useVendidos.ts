/*
 * Asks the backend for the counts through a cached query and hands out a plain object, so callers
 * have no loading state to handle.
 */
import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { Vendidos } from '@/menu/productos/filtrarPlatillos.ts'

const SESENTA_DIAS_MS = 60 * 24 * 60 * 60 * 1000
const DIEZ_MINUTOS_MS = 10 * 60 * 1000
/**
 * One shared object, so the result keeps its identity between renders while there is no data.
 */
const NINGUNO: Vendidos = {}

/** Units sold in 60 days, by product; none until they were counted. */
export function useVendidos(): Vendidos {
  // Part of the query key, so that companies do not share a cached count.
  const empresa = idEmpresaActual()
  const { data = NINGUNO } = useQuery({
    queryKey: ['menu-vendidos-60d', empresa],
    queryFn: contarVendidos,
    enabled: empresa !== null,
    staleTime: DIEZ_MINUTOS_MS,
  })
  return data
}

async function contarVendidos(): Promise<Vendidos> {
  const { data } = await clienteBackend
    .rpc('vendidos_por_producto', { p_desde: new Date(ahoraServidor() - SESENTA_DIAS_MS).toISOString() })
    .throwOnError()
  return data as Record<string, number>
}
