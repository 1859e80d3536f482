import { unirConY } from '@/core/texto/unirConY.ts'

/** Where a product is sold, for whoever is about to take it off the menu. */
export function textoDisponibilidad(
  disponible: boolean,
  agotadoEn: readonly string[],
  sucursales: number,
): string {
  if (!disponible) return 'Apagado: no aparece en ninguna sucursal.'
  if (agotadoEn.length === 0) {
    return sucursales > 1
      ? 'Encendido: se vende en todas las sucursales. Para agotarlo solo en una, usa el interruptor de la lista.'
      : 'Encendido: aparece en el menú. Para agotarlo por hoy, usa el interruptor de la lista.'
  }
  return sucursales > 1 && agotadoEn.length >= sucursales
    ? 'Encendido, pero hoy está agotado en todas las sucursales (interruptor de la lista).'
    : `Encendido. Agotado hoy en ${unirConY(agotadoEn)}; en las demás se vende.`
}
