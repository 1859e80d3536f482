import { formatearCorto } from '@/core/dinero/formatearMoneda.ts'
import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import { hayCentavos, leerImporte } from '@/ui/importe.ts'

/** Menus in Bogotá write "32" for 32.000, and a dish would be sold for 32: nobody can pay with so little. */
export const leFaltanMiles = (precio: number): boolean =>
  !hayCentavos() && precio > 0 && precio < comoEnMexico(1)

/** What is said of a typed price that lacks its thousands; null when it is whole. */
export function reparoAlPrecio(texto: string): string | null {
  const precio = leerImporte(texto)
  if (!leFaltanMiles(precio)) return null
  return `Escribe el precio completo: ${formatearCorto(precio)} no es ${formatearCorto(precio * 1000)}.`
}
