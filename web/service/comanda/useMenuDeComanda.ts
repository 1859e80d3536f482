import { useMemo } from 'react'
import { useCatalogo } from '@/pos/catalogo/useCatalogo.ts'
import { type ProductoBuscable, prepararBusqueda } from '@/service/comanda/buscarEnMenu.ts'
import {
  type SeccionMenu,
  seccionesPorCategoria,
  seccionMasPedidos,
} from '@/service/comanda/seccionesDelMenu.ts'
import { useMasPedidos } from '@/service/comanda/useMasPedidos.ts'

const FRESCO_MS = 120_000

export interface MenuDeComanda {
  readonly secciones: readonly SeccionMenu[]
  /** The section that is marked at first: the most ordered dishes stand above it. */
  readonly inicial: string | null
  readonly buscables: readonly ProductoBuscable[]
  readonly cargando: boolean
}

/** The menu as a waiter reads it, looked after each time that the composer opens. */
export function useMenuDeComanda(branchId: string | null, abierta: boolean): MenuDeComanda {
  const { categorias, productos, cargando } = useCatalogo(branchId, { vez: abierta, maxEdadMs: FRESCO_MS })
  const masPedidos = useMasPedidos()
  const porCategoria = useMemo(() => seccionesPorCategoria(categorias, productos), [categorias, productos])
  const destacada = useMemo(() => seccionMasPedidos(masPedidos, productos), [masPedidos, productos])
  const buscables = useMemo(() => prepararBusqueda(productos, categorias), [productos, categorias])
  return useMemo(
    () => ({
      secciones: destacada ? [destacada, ...porCategoria] : porCategoria,
      inicial: porCategoria[0]?.id ?? null,
      buscables,
      cargando,
    }),
    [destacada, porCategoria, buscables, cargando],
  )
}
