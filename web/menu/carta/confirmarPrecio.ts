import { formatearCorto } from '@/core/dinero/formatearMoneda.ts'
import { seParece } from '@/core/dinero/seParece.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * Whether a new price is meant. With a digit too few it would be sold for a tenth, on the site too, until somebody counts the
 * drawer.
 */
export async function confirmarPrecio(nombre: string, precio: number, antes: number): Promise<boolean> {
  if (precio === antes || seParece(precio, antes)) return true
  return confirmar({
    titulo: `¿${nombre} cuesta ahora ${formatearCorto(precio)}?`,
    texto: `Costaba ${formatearCorto(antes)}. Revisa que no sobre ni falte una cifra.`,
    accion: 'Guardar el precio',
    regreso: 'Corregir',
  })
}
