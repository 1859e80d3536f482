import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { SIN_PEDIDOS_EN_LINEA } from '@/core/pedidos/estadoHorarioWeb.ts'

interface Eleccion {
  /** The site takes orders. */
  readonly enLinea: boolean
  readonly faltaProteina: boolean
  /** Of a dish that the buyer puts together; null for all others. */
  readonly armado: { readonly total: number; readonly elegidos: number } | null
  readonly importe: number
  /** There is none left today. */
  readonly agotado: boolean
}

/** What the button says, and whether the dish can go into the cart. */
export function botonAgregar({ enLinea, faltaProteina, armado, importe, agotado }: Eleccion): {
  readonly texto: string
  readonly listo: boolean
} {
  if (!enLinea) return { texto: SIN_PEDIDOS_EN_LINEA, listo: false }
  if (agotado) return { texto: 'Agotado por hoy', listo: false }
  if (faltaProteina) return { texto: 'Elige una proteína', listo: false }
  if (armado && armado.elegidos !== armado.total) {
    const { total, elegidos } = armado
    const faltan = total - elegidos
    const texto =
      total === 1 ? 'Elige tu opción' : `${faltan === 1 ? 'Falta' : 'Faltan'} ${faltan} de ${total} opciones`
    return { texto, listo: false }
  }
  return { texto: `Agregar · ${formatearImporte(importe)}`, listo: true }
}
