import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { leFaltanMiles } from '@/menu/carta/leFaltanMiles.ts'
import { escribirImporte, hayCentavos, marcaDeImportes } from '@/ui/importe.ts'

/**
 * The highest price that the backend holds. One bar code in the wrong column would fail all dishes that are sent with
 * it.
 */
const PRECIO_MAXIMO = 9_999_999_999

/**
 * The price that a menu's text says, or null when it says none. A comma before one or two final digits parts whole from
 * hundredths; any other parts thousands.
 */
export function leerPrecio(texto: string): number | null {
  // Peru writes "S/ 12.50" or "S/.12.50", Guatemala "Q12.50".
  let escrito = texto.replace(/\p{Sc}|S\/\.?|Q|\s/gu, '')
  // Where amounts are written so, "12.000" would otherwise be sold for twelve.
  if (marcaDeImportes() === ',') escrito = escrito.replace(/\.(?=\d{3}(?!\d))/g, '')
  const numero = escrito.replace(/,(?=\d{1,2}$)/, '.').replaceAll(',', '')
  if (!/^(\d+\.?\d*|\.\d+)$/.test(numero)) return null
  const precio = redondearCentavos(Number(numero))
  // Where no cents go round, "32.5" is a slip, or thousands: nobody can pay it.
  if ((!hayCentavos() && !Number.isInteger(precio)) || leFaltanMiles(precio)) return null
  return precio <= PRECIO_MAXIMO ? precio : null
}

/** A price as its field holds it. */
export function precioATexto(precio: number | null | undefined): string {
  return typeof precio === 'number' && Number.isFinite(precio)
    ? escribirImporte(redondearCentavos(precio))
    : ''
}
