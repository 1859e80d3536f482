import { leerNumero } from '@/ui/leerNumero.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

type TipoManual = 'entrada' | 'salida' | 'ajuste'

/** A movement as it is typed. */
export interface MovimientoEscrito {
  readonly ingredienteId: string | null
  readonly tipo: TipoManual
  readonly cantidad: string
  /** One of the ingredient's units of capture; the first where it has no such one. */
  readonly unidad: string
  readonly notas: string
}

export const MOVIMIENTO_NUEVO: MovimientoEscrito = {
  ingredienteId: null,
  tipo: 'entrada',
  cantidad: '',
  unidad: '',
  notas: '',
}

export const OPCIONES_MOVIMIENTO: readonly OpcionDeSelector<TipoManual>[] = [
  { valor: 'entrada', etiqueta: 'Entrada (Compra)' },
  { valor: 'salida', etiqueta: 'Salida' },
  { valor: 'ajuste', etiqueta: 'Ajuste de Inventario' },
]

/** A count has to be written: an empty field would empty the shelf. */
export function faltaEnMovimiento(
  { ingredienteId, tipo, cantidad }: MovimientoEscrito,
  branchId: string | null,
): string | null {
  const numero = leerNumero(cantidad)
  if (tipo === 'ajuste') {
    if (!ingredienteId || cantidad.trim() === '' || !(numero >= 0)) {
      return 'Selecciona un ingrediente y escribe el conteo (0 o más)'
    }
  } else if (!ingredienteId || !(numero > 0)) {
    return 'Selecciona un ingrediente y cantidad válida'
  }
  return branchId ? null : 'Selecciona una sucursal antes de mover stock'
}

/** What there will be. It shows at once that somebody wrote grams as kilos. */
export function quedaria(tipo: TipoManual, hay: number, cantidad: number): number {
  if (tipo === 'ajuste') return cantidad
  return tipo === 'entrada' ? hay + cantidad : hay - cantidad
}
