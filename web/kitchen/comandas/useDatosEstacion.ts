import { useCallback, useEffect, useRef, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { filtroEmpresa, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { limiteDeEspera, siTarda } from '@/core/conexion/limiteDeEspera.ts'
import { useAlVolverLaRed } from '@/core/conexion/useAlVolverLaRed.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import type { ProductoCocina, Reparto } from '@/kitchen/comandas/vaAlArea.ts'
import { UMBRALES_POR_OMISION, type Umbrales, umbralesDe } from '@/kitchen/pantalla/estadoTiempo.ts'

export interface DatosEstacion extends Reparto {
  readonly branchId: string
  readonly umbrales: Umbrales
  /** Names by id. */
  readonly categorias: ReadonlyMap<string, string>
}

const COLUMNAS_PRODUCTO = 'id, category_id, work_area_id, areas_extra, no_va_a_cocina'

/** As the device keeps them: a store may hold nothing but texts. */
interface CopiaDatos {
  readonly areas: readonly string[]
  readonly productos: readonly ProductoCocina[]
  readonly categorias: readonly (readonly [string, string])[]
  readonly umbrales: Umbrales
}

const claveDeCopia = (branchId: string): string => `cocina:datos:${branchId}`

function guardarDatos({ branchId, areasActivas, productos, categorias, umbrales }: DatosEstacion): void {
  const copia: CopiaDatos = {
    areas: [...areasActivas],
    productos: [...productos.values()],
    categorias: [...categorias],
    umbrales,
  }
  void guardarCopia(claveDeCopia(branchId), copia)
}

async function leerDatosGuardados(branchId: string): Promise<DatosEstacion | null> {
  const copia = await leerCopia<CopiaDatos>(claveDeCopia(branchId))
  if (!copia) return null
  const { areas, productos, categorias, umbrales } = copia
  return {
    branchId,
    areasActivas: new Set(areas),
    productos: porId(productos),
    categorias: new Map(categorias),
    umbrales,
  }
}

const porId = (productos: readonly ProductoCocina[]): ReadonlyMap<string, ProductoCocina> =>
  new Map(productos.map((producto) => [producto.id, producto]))

/**
 * The areas, dishes and colours that a branch's screens go by: null until they were read. `fallo`: the reading failed
 * and is being tried again.
 */
export function useDatosEstacion(branchId: string | null): {
  readonly datos: DatosEstacion | null
  readonly fallo: boolean
  readonly recargarProductos: () => Promise<void>
} {
  const [datos, setDatos] = useState<DatosEstacion | null>(null)
  const [intentos, setIntentos] = useState(0)
  const ultimaCarga = useRef(0)

  const cargarDatosEstacion = useCallback(async () => {
    const estaCarga = ++ultimaCarga.current
    if (!branchId) return
    const lectura = leer(branchId).catch((causa) => {
      console.error('[KDS] datos de la estación', causa)
      return null
    })
    const usarCopia = async () => {
      const copia = await leerDatosGuardados(branchId)
      // Older than whatever has been read meanwhile.
      setDatos((previos) => (previos?.branchId === branchId ? previos : (copia ?? previos)))
    }
    siTarda(lectura, usarCopia)
    const leidos = await lectura
    if (estaCarga !== ultimaCarga.current) return
    if (!leidos) {
      setIntentos((van) => van + 1)
      return usarCopia()
    }
    setIntentos(0)
    setDatos((previos) => ({
      branchId,
      areasActivas: leidos.areasActivas,
      // What could not be read stays as it was: the rounds show all the same.
      productos: leidos.productos ?? previos?.productos ?? new Map(),
      categorias: leidos.categorias ?? previos?.categorias ?? new Map(),
      umbrales: leidos.umbrales ?? previos?.umbrales ?? UMBRALES_POR_OMISION,
    }))
  }, [branchId])
  useEffect(() => void cargarDatosEstacion(), [cargarDatosEstacion])
  // A screen that is reloaded during an outage has to know whose dishes it shows.
  useEffect(() => {
    if (datos) guardarDatos(datos)
  }, [datos])
  // A dish may move to another area while the kitchen cooks: a screen that did not hear of it would miss the dish.
  useRealtimeSubscription(
    [
      { tabla: 'work_areas', filtro: filtroSucursal(branchId) },
      { tabla: 'products', filtro: filtroEmpresa(idEmpresaActual()) },
    ],
    cargarDatosEstacion,
    'kitchen-estacion',
    { activo: branchId !== null },
  )

  useEffect(() => {
    if (intentos === 0) return
    const reloj = setTimeout(cargarDatosEstacion, esperaDeDatos(intentos - 1))
    return () => clearTimeout(reloj)
  }, [intentos, cargarDatosEstacion])
  useAlVolverLaRed(() => (intentos > 0 ? cargarDatosEstacion() : undefined))

  const recargarProductos = useCallback(async () => {
    const productos = await leerProductos(limiteDeEspera())
    if (productos?.size) setDatos((previos) => previos && { ...previos, productos })
  }, [])

  return { datos: datos?.branchId === branchId ? datos : null, fallo: intentos > 0, recargarProductos }
}

/** 3, 6, 12, 24 and then 30 seconds. */
function esperaDeDatos(intentos: number): number {
  return Math.min(30_000, 3_000 * 2 ** Math.min(intentos, 4))
}

async function leer(branchId: string) {
  const limite = limiteDeEspera()
  const [ajustes, areas, productos, categorias] = await Promise.all([
    clienteBackend
      .from('kitchen_settings')
      .select('minutos_amarillo, minutos_rojo')
      .eq('branch_id', branchId)
      .order('created_at')
      .limit(1)
      .abortSignal(limite)
      .maybeSingle()
      .throwOnError(),
    clienteBackend
      .from('work_areas')
      .select('id')
      .eq('branch_id', branchId)
      .eq('is_active', true)
      .abortSignal(limite)
      .throwOnError(),
    leerProductos(limite),
    clienteBackend.from('categories').select('id, name').abortSignal(limite),
  ])
  return {
    areasActivas: new Set(areas.data.map(({ id }) => id)),
    productos,
    categorias: categorias.data && new Map(categorias.data.map(({ id, name }) => [id, name])),
    umbrales: umbralesDe(ajustes.data),
  }
}

async function leerProductos(limite: AbortSignal): Promise<ReadonlyMap<string, ProductoCocina> | null> {
  const { data } = await clienteBackend.from('products').select(COLUMNAS_PRODUCTO).abortSignal(limite)
  return data && porId(data)
}
