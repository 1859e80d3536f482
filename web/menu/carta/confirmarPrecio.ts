import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { seParece } from '@/core/dinero/seParece.ts'
import { leFaltanMiles } from '@/menu/carta/leFaltanMiles.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * Whether a price is meant; `antes` is null for what is new. With a digit too few it would be sold for a tenth, on the site too,
 * until somebody counts the drawer. It is asked and not refused: a bag costs 70 in Bogotá.
 */
export async function confirmarPrecio(
  nombre: string,
  precio: number,
  antes: number | null,
): Promise<boolean> {
  if (precio === antes || (seParece(precio, antes) && !leFaltanMiles(precio))) return true
  return confirmar({
    titulo: `¿${nombre} cuesta ${formatearMoneda(precio, 'corto')}?`,
    texto: `${antes ? `Costaba ${formatearMoneda(antes, 'corto')}. ` : ''}Revisa que no sobre ni falte una cifra.`,
    accion: 'Guardar el precio',
    regreso: 'Corregir',
  })
}
