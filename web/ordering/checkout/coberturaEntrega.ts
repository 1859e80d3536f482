import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { puntoEnPoligono } from '@/ordering/entrega/zonaDeReparto.ts'

/** `sin_zonas`: no branch delivers anywhere; `sin_ubicar`: the address is on no map yet. */
export type Cobertura = 'no_aplica' | 'sin_zonas' | 'sin_ubicar' | 'dentro' | 'fuera'

interface Entrega {
  readonly tipo: 'pickup' | 'delivery'
  readonly punto: Punto | null
  /** The delivery zone of each branch, as `poligonoZona` reads it. */
  readonly zonas: readonly (readonly Punto[] | null)[]
}

export function coberturaEntrega({ tipo, punto, zonas }: Entrega): Cobertura {
  if (tipo !== 'delivery') return 'no_aplica'
  const utiles = zonas.filter((zona) => zona && zona.length >= 3)
  if (utiles.length === 0) return 'sin_zonas'
  if (!punto) return 'sin_ubicar'
  return utiles.some((zona) => puntoEnPoligono(punto, zona)) ? 'dentro' : 'fuera'
}
