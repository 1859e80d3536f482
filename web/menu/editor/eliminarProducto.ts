/*
 * Puts a question to the user before one `products` row is deleted, then lets
 * `anunciarEliminacion` turn the outcome, error or not, into the answer for the caller.
 */
import { borrarFila } from '@/core/backend/filas.ts'
import { anunciarEliminacion } from '@/menu/carta/anunciarEliminacion.ts'
import type { Producto } from '@/menu/carta/leerCarta.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/** Asks, deletes the product, and gives whether it is gone. */
export async function eliminarProducto({ id, name }: Pick<Producto, 'id' | 'name'>): Promise<boolean> {
  const seguro = await confirmar({
    titulo: `¿Eliminar ${name}?`,
    texto:
      'Si solo se acabó, mejor apágalo con el interruptor: así conservas su receta, sus fotos y su historial.',
    accion: 'Eliminar',
    destructiva: true,
  })
  // Nothing has been sent yet; the caller gets false, as for a product that is still there.
  if (!seguro) return false
  const error = await borrarFila('products', id)
  return anunciarEliminacion(
    name,
    error,
    'Probablemente ya tiene ventas registradas. Apágalo para que deje de aparecer.',
  )
}
