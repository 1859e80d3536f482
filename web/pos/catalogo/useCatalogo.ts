import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { filtroEmpresa } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { type CopiaMenu, cargarMenu } from '@/core/local/menuGuardado.ts'
import { type ProductoCatalogo, productosDelMenu } from '@/pos/catalogo/ProductoCatalogo.ts'

export interface Catalogo {
  readonly categorias: CopiaMenu['categorias']
  readonly productos: readonly ProductoCatalogo[]
  readonly cargando: boolean
}

const SIN_CATEGORIAS: CopiaMenu['categorias'] = []

/** Has the menu read again. Without a `Repaso` it is read once, and when the network is back or somebody changes it. */
interface Repaso {
  /**
   * Each new value has the menu read again if it is older than `maxEdadMs`: a screen that stays open for hours chooses
   * the moments.
   */
  readonly vez: unknown
  readonly maxEdadMs: number
}

/** What the branch sells today: fresh where there is network, else as the device remembers it. */
export function useCatalogo(branchId: string | null, repaso?: Repaso): Catalogo {
  const { enLinea } = useConexion()
  const [menu, setMenu] = useState<CopiaMenu | null>(null)
  const [cargando, setCargando] = useState(true)

  const vueltas = useRef(0)
  const cargarCatalogo = useEffectEvent(async (maxEdadMs: number) => {
    const vuelta = ++vueltas.current
    setCargando(true)
    const { menu: leido } = await cargarMenu({
      enLinea,
      maxEdadMs,
      mientras: (copia) => setMenu((actual) => actual ?? copia),
    })
    if (vuelta !== vueltas.current) return
    // Without any answer the till goes on selling from what it shows.
    if (leido) setMenu(leido)
    setCargando(false)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another branch sells at the prices of today, too
  useEffect(() => {
    // Before the branch is known nobody can sell, and the whole menu would be read a second time once it is.
    if (branchId) void cargarCatalogo(repaso?.maxEdadMs ?? 0)
  }, [branchId, enLinea])
  // Another price or a dish that has run out holds for the next guest, not for the next morning.
  useRealtimeSubscription(['products', 'categories'], () => cargarCatalogo(0), 'catalogo-realtime', {
    filtro: filtroEmpresa(idEmpresaActual()),
  })

  // A till that opens for the first time has no copy to sell from, and a bad moment of the backend must not be its menu.
  const falta = enLinea && branchId !== null && menu === null
  useReintento(falta && !cargando, () => cargarCatalogo(0))

  const repasar = useEffectEvent(() => {
    const edad = menu ? Math.abs(Date.now() - menu.guardadoEn) : Number.POSITIVE_INFINITY
    if (repaso && !cargando && edad > repaso.maxEdadMs) void cargarCatalogo(repaso.maxEdadMs)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `vez` asks for the reading
  useEffect(() => repasar(), [repaso?.vez])

  const productos = useMemo(() => (menu ? productosDelMenu(menu, branchId) : []), [menu, branchId])
  return { categorias: menu?.categorias ?? SIN_CATEGORIAS, productos, cargando: cargando || falta }
}
