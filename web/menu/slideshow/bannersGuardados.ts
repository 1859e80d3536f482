import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Database } from '@/core/backend/esquema.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { borrarFila, crearFila, fijarEnFila } from '@/core/backend/filas.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { rutaArchivoEmpresa } from '@/core/empresa/rutaArchivoEmpresa.ts'
import { comprimirImagen } from '@/core/imagenes/comprimirImagen.ts'
import { subirImagen } from '@/core/imagenes/subirImagen.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

const CUBO = 'menu-banners'

export type Banner = Pick<Fila<'menu_banners'>, 'id' | 'image_url' | 'title' | 'sort_order' | 'is_active'>

export async function leerBanners(empresa: string): Promise<Banner[]> {
  const { data } = await clienteBackend
    .from('menu_banners')
    .select('id, image_url, title, sort_order, is_active')
    .eq('company_id', empresa)
    .order('sort_order')
    .order('id')
    .throwOnError()
  return data
}

export const comprimirBanner = (archivo: File) => comprimirImagen(archivo, { maxW: 1600, maxH: 900 })

/** Adds an image at this place and tells how small it has become. */
export async function agregarBanner(archivo: File, sort_order: number): Promise<string> {
  const { blob, info } = await comprimirBanner(archivo)
  const image_url = await subirImagen(CUBO, rutaArchivoEmpresa('banners', `${nuevoUuid()}.jpg`), blob)
  const error = await crearFila('menu_banners', nuevoUuid(), { image_url, sort_order })
  if (error) throw error
  return info
}

export async function cambiarBanner(
  id: string,
  cambios: Database['public']['Tables']['menu_banners']['Update'],
): Promise<void> {
  const error = await fijarEnFila('menu_banners', id, cambios)
  if (error) throw error
}

/** Puts an image right before its neighbour, or behind it: a colleague may be putting others in order. */
export async function moverBanner({ id }: Banner, vecino: Banner | undefined, antes: boolean): Promise<void> {
  if (!vecino) return
  const { error } = await rpcSeguro('mover_banner', {
    p_banner: id,
    p_vecino: vecino.id,
    p_antes: antes,
  })
  if (error) throw error
}

/** Deletes the row first: an image that the site still shows must not lose its file. */
export async function eliminarBanner({ id, image_url }: Banner): Promise<void> {
  const rechazo = await borrarFila('menu_banners', id)
  if (rechazo) throw rechazo
  const ruta = image_url.split(`/${CUBO}/`)[1]
  if (!ruta) return
  const { error } = await clienteBackend.storage.from(CUBO).remove([decodeURI(ruta)])
  // A file that nobody shows takes some room, and does no other harm.
  if (error) console.warn('[slideshow] el archivo se quedó', error)
}
