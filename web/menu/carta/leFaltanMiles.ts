import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import { hayCentavos } from '@/ui/importe.ts'

/** Menus in Bogotá write "32" for 32.000: a dish would be sold for 32, and hardly anything else costs so little. */
export const leFaltanMiles = (precio: number): boolean =>
  !hayCentavos() && precio > 0 && precio < comoEnMexico(1)
