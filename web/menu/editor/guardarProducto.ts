import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { RevisionProducto } from '@/menu/editor/FormaProducto.ts'
import { subirFotoProducto } from '@/menu/editor/subirFotoProducto.ts'
import type { Proteina } from '@/menu/proteinas/Proteina.ts'
import { reemplazarProteinas } from '@/menu/proteinas/proteinasGuardadas.ts'

interface ProductoPorGuardar {
  /** Given before the first attempt: an answer that got lost must not make a second product of the next one. */
  readonly id: string
  readonly nuevo: boolean
  readonly registro: Extract<RevisionProducto, { tipo: 'completo' }>['registro']
  /** Chosen and not yet stored. */
  readonly foto: File | null
  readonly promociones: { readonly antes: readonly string[]; readonly ahora: readonly string[] }
  /** Null: not known, and not to be touched. */
  readonly proteinas: readonly Proteina[] | null
}

/** What was not stored although the product was. */
export interface ProductoGuardado {
  readonly sinFoto: boolean
  readonly errorProteinas: string | null
}

/** Stores a product with all that belongs to it. What it throws concerns the product itself, or its promotions. */
export async function guardarProducto({
  id,
  nuevo,
  registro,
  foto,
  promociones,
  proteinas,
}: ProductoPorGuardar): Promise<ProductoGuardado> {
  const { price } = registro
  if (nuevo && price !== undefined) {
    await clienteBackend
      .from('products')
      .upsert({ ...registro, price, id })
      .abortSignal(limiteDeEspera(true))
      .throwOnError()
  } else {
    await cambiar(id, registro)
  }
  await guardarPromociones(id, promociones)
  const sinFoto = foto !== null && !(await cambiarFoto(id, foto))
  return { sinFoto, errorProteinas: proteinas && (await reemplazarProteinas(id, proteinas)) }
}

async function cambiar(id: string, cambios: Partial<ProductoPorGuardar['registro']>): Promise<void> {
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
