import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteSegunCopia, vencimiento } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'

/** The restaurant's menu as the device last downloaded it: everything that is sold, in menu order. */
export interface CopiaMenu {
  /** Milliseconds since 1970. */
  guardadoEn: number
  categorias: Fila<'categories'>[]
  productos: Fila<'products'>[]
  proteinas: Pick<Fila<'product_proteins'>, 'id' | 'product_id' | 'name' | 'price'>[]
  /** Products that the buyer puts together. */
  armados: string[]
  promociones: Pick<Fila<'promotions'>, 'id' | 'name' | 'price' | 'promotion_type' | 'is_active'>[]
}

interface OpcionesMenu {
  enLinea: boolean
  /** A copy younger than this is good enough, on line as well. */
  maxEdadMs?: number
  /** Gets the copy to work with until the download is there. */
  mientras?: (copia: CopiaMenu) => void
}

export function leerMenuGuardado(): Promise<CopiaMenu | undefined> {
  return leerCopia<CopiaMenu>(claveMenu())
}

/** The menu, fresh when the backend gives it soon and else as stored; null when the device has never seen it. */
export async function cargarMenu({
  enLinea,
  maxEdadMs = 0,
  mientras,
}: OpcionesMenu): Promise<{ menu: CopiaMenu | null; desdeCache: boolean }> {
  // The key is taken once: the restaurant may change during the download, whose rows are still the first one's.
  const clave = claveMenu()
  const copia = await leerCopia<CopiaMenu>(clave)
  // A copy from the future was stored before somebody set the clock right. Its age is unknown.
  const edad = copia ? Math.abs(Date.now() - copia.guardadoEn) : Number.POSITIVE_INFINITY
  if (copia && edad < maxEdadMs) return { menu: copia, desdeCache: true }
  if (enLinea) {
    if (copia) mientras?.(copia)
    // The download goes on when nobody waits for it any more. Cut off, a long menu would never arrive over a slow line,
    // and the till would sell at old prices for good.
    const descarga = descargarMenu().then((menu) => {
      void guardarCopia(clave, menu)
      return menu
    })
    try {
      const menu = await Promise.race([descarga, vencimiento(limiteSegunCopia(copia !== undefined))])
      return { menu, desdeCache: false }
    } catch (causa) {
      console.warn('[offline] menú desde la copia local', causa)
    }
  }
  return { menu: copia ?? null, desdeCache: true }
}

/** Nobody names the restaurant: the row policies give staff their own. */
async function descargarMenu(): Promise<CopiaMenu> {
  const { data } = await clienteBackend.rpc('menu_para_vender').throwOnError()
  return { ...conForma<Omit<CopiaMenu, 'guardadoEn'>>(data), guardadoEn: Date.now() }
}

function claveMenu(): string {
  return `menu:${idEmpresaActual() ?? 'sin-empresa'}`
}
