import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Producto } from '@/menu/carta/leerCarta.ts'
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
  /** A photo that was chosen and is not yet stored. */
  readonly foto: File | null
  readonly promociones: { readonly antes: readonly string[]; readonly ahora: readonly string[] }
  /** Null where the proteins could not be read: then they are not touched. */
  readonly proteinas: { readonly antes: readonly Proteina[]; readonly ahora: readonly Proteina[] } | null
}

type Cambios = Partial<ProductoPorGuardar['registro']>

/** What was not stored although the product was. */
export interface ProductoGuardado {
  readonly sinFoto: boolean
  readonly errorProteinas: string | null
}

/** Stores a product with all that belongs to it. What it throws concerns the product itself, or its promotions. */
export async function guardarProducto({
  id,
  previo,
  registro,
  foto,
  promociones,
  proteinas,
}: ProductoPorGuardar): Promise<ProductoGuardado> {
  const { price } = registro
  if (!previo && price !== undefined) {
    await clienteBackend
      .from('products')
      .upsert({ ...registro, price, id })
      .abortSignal(limiteDeEspera(true))
      .throwOnError()
  } else {
    await cambiar(id, cambiosDe(registro, previo))
  }
  await guardarPromociones(id, promociones)
  const sinFoto = foto !== null && !(await cambiarFoto(id, foto))
  return {
    sinFoto,
    errorProteinas: proteinas && (await guardarProteinas(id, proteinas.antes, proteinas.ahora)),
  }
}

/** The fields that the form changed: what somebody else has changed since it opened is not its to undo. */
function cambiosDe(registro: ProductoPorGuardar['registro'], previo: Producto | null): Cambios {
  const antes: Cambios = previo ?? {}
  return Object.fromEntries(
    Object.entries(registro).filter(([columna, valor]) => valor !== antes[columna as keyof Cambios]),
  )
}

async function cambiar(id: string, cambios: Cambios): Promise<void> {
  if (Object.keys(cambios).length === 0) return
  const error = await cambiarFila('products', id, cambios)
  if (error) throw error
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
      .abortSignal(limiteDeEspera(true))
      .throwOnError()
  }
  if (quitadas.length > 0) {
    await tabla
      .delete()
      .eq('product_id', product_id)
      .in('promotion_id', quitadas)
      .abortSignal(limiteDeEspera(true))
      .throwOnError()
  }
}

/** Whether the product has the photo now; without it, it keeps the one that it had. */
async function cambiarFoto(id: string, foto: File): Promise<boolean> {
  try {
    await cambiar(id, { image_url: await subirFotoProducto(foto, id) })
    return true
  } catch (causa) {
    console.error('Upload error:', causa)
    return false
  }
}
