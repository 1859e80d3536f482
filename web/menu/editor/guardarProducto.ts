import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila, fijarEnFila } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { seleccionDePlatillo } from '@/menu/areas/areasDePlatillo.ts'
import { cambiarAreas } from '@/menu/areas/cambiarAreas.ts'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import type { RevisionProducto } from '@/menu/editor/FormaProducto.ts'
import { subirFotoProducto } from '@/menu/editor/subirFotoProducto.ts'
import type { Proteina } from '@/menu/proteinas/Proteina.ts'
import { guardarProteinas } from '@/menu/proteinas/proteinasGuardadas.ts'

interface ProductoPorGuardar {
  /** Made before the first attempt: if its answer gets lost, the next one must not make a second product. */
  readonly id: string
  /** The product as it was when its form opened; null for a new one. */
  readonly previo: Producto | null
  readonly registro: Extract<RevisionProducto, { tipo: 'completo' }>['registro']
  readonly area: Extract<RevisionProducto, { tipo: 'completo' }>['area']
  readonly estaciones: Carta['estaciones']
  /** A photo that was chosen and is not yet stored. */
  readonly foto: File | null
  readonly promociones: { readonly antes: readonly string[]; readonly ahora: readonly string[] }
  /** Null where the proteins could not be read: then they are not touched. */
  readonly proteinas: { readonly antes: readonly Proteina[]; readonly ahora: readonly Proteina[] } | null
}

/** What was not stored although the product was. */
interface ProductoGuardado {
  readonly sinFoto: boolean
  readonly errorProteinas: string | null
}

/** Stores a product with all that belongs to it. What it throws concerns the product itself, or its promotions. */
export async function guardarProducto({
  id,
  previo,
  registro,
  area,
  estaciones,
  foto,
  promociones,
  proteinas,
}: ProductoPorGuardar): Promise<ProductoGuardado> {
  const { price } = registro
  if (!previo && price !== undefined) {
    await clienteBackend
      .from('products')
      .upsert({ ...registro, price, id })
      .abortSignal(limiteDeEspera())
      .throwOnError()
  } else {
    const error = await (previo
      ? cambiarFila('products', previo, registro)
      : fijarEnFila('products', id, registro))
    if (error) throw error
  }
  if (previo && area) {
    const deSucursal = new Set(estaciones.map(({ id }) => id))
    const antes = seleccionDePlatillo(previo, deSucursal)
    // It takes the place of the first one.
    const seleccion = area.id ? [area.id, ...antes.slice(1)] : []
    await cambiarAreas({ platillos: [id], deSucursal, antes, seleccion })
  }
  await guardarPromociones(id, promociones)
  const sinFoto = foto !== null && !(await cambiarFoto(id, foto))
  return {
    sinFoto,
    errorProteinas: proteinas && (await guardarProteinas(id, proteinas.antes, proteinas.ahora)),
  }
}

async function guardarPromociones(
  product_id: string,
  { antes, ahora }: ProductoPorGuardar['promociones'],
): Promise<void> {
  const tabla = clienteBackend.from('product_promotions')
  const nuevas = ahora.filter((promocion) => !antes.includes(promocion))
  const quitadas = antes.filter((promocion) => !ahora.includes(promocion))
  if (nuevas.length > 0) {
    await tabla
      .upsert(
        nuevas.map((promotion_id) => ({ product_id, promotion_id })),
        { onConflict: 'company_id,product_id,promotion_id', ignoreDuplicates: true },
      )
      .abortSignal(limiteDeEspera())
      .throwOnError()
  }
  if (quitadas.length > 0) {
    await tabla
      .delete()
      .eq('product_id', product_id)
      .in('promotion_id', quitadas)
      .abortSignal(limiteDeEspera())
      .throwOnError()
  }
}

/** Whether the product has the photo now; without it, it keeps the one that it had. */
async function cambiarFoto(id: string, foto: File): Promise<boolean> {
  try {
    const error = await fijarEnFila('products', id, { image_url: await subirFotoProducto(foto, id) })
    if (error) throw error
    return true
  } catch (causa) {
    console.error('Upload error:', causa)
    return false
  }
}
