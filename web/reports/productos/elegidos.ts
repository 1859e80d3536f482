import type { ProductoVendido } from '@/reports/cifras/leerVentasDetalladas.ts'
import type { PlatilloDeCarta } from '@/reports/productos/leerCarta.ts'

/** Adds a dish to those chosen, or takes it out again. */
export function alternar(elegidos: readonly string[], id: string): readonly string[] {
  return elegidos.includes(id) ? elegidos.filter((uno) => uno !== id) : [...elegidos, id]
}

/** Adds all of these, or takes them out where all were chosen already. */
export function alternarTodos(elegidos: readonly string[], ids: readonly string[]): readonly string[] {
  const faltan = ids.filter((id) => !elegidos.includes(id))
  return faltan.length > 0 ? [...elegidos, ...faltan] : elegidos.filter((id) => !ids.includes(id))
}

/** What was sold of the chosen dishes, whatever they were called then; without any, of all. */
export function soloElegidos(
  productos: readonly ProductoVendido[],
  elegidos: readonly PlatilloDeCarta[],
): readonly ProductoVendido[] {
  if (elegidos.length === 0) return productos
  const ids = new Set(elegidos.map(({ id }) => id))
  const nombres = new Set(elegidos.map(({ name }) => name))
  return productos.filter((vendido) => nombres.has(vendido.nombre) || vendido.ids?.some((id) => ids.has(id)))
}
