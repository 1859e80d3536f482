import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { paisDe } from '../../../supabase/functions/_comun/paises.ts'

/** How many digits a mobile number has in a country, or else in the restaurant's. The backend has `privado.largo_telefono`. */
export function largoTelefono(pais = empresaActual()?.country): number {
  return paisDe(pais).digitos
}
