import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import type { CartLine } from '@/site/carrito/Carrito.ts'

const clave = () => claveAlmacenamiento('cart', true)
const oyentes = new Set<() => void>()

/** The cart of the current restaurant, as text. */
export function textoDelCarrito(): string | null {
  return recordado(clave())
}

export function guardarCarrito(lineas: readonly CartLine[]): void {
  recordar(clave(), JSON.stringify(lineas))
  for (const oyente of oyentes) oyente()
}

/** Another tab's cart is the same one: what was ordered there must not be ordered here again. */
export function seguirCarrito(alCambiar: () => void): () => void {
  oyentes.add(alCambiar)
  window.addEventListener('storage', alCambiar)
  return () => {
    oyentes.delete(alCambiar)
    window.removeEventListener('storage', alCambiar)
  }
}
