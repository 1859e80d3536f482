import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'

/** What a till wrote into its note of something that never got into the books. A device may have written anything. */
export interface DichoPorLaCaja {
  readonly tipo: string
  readonly etiqueta: string | null
  readonly monto: string | null
  readonly motivo: string | null
  readonly mesa: string | null
  readonly folio: string | null
  readonly renglones: unknown
  readonly nombre: string | null
  readonly cantidad: string | null
  readonly precio: string | null
}

const RENGLONES = 20

/** Which account, what and how much: without it a manager reads that money is missing, and not whose. */
export function loQueDiceLaCaja(dicho: DichoPorLaCaja): string | null {
  const { tipo, etiqueta, monto, motivo, mesa, folio } = dicho
  switch (tipo) {
    case 'cobrar':
      return conMonto(`Cobro ${etiqueta ?? ''}`.trim(), Number(monto))
    case 'retiro':
      return conMonto(`Retiro: ${motivo ?? ''}`, Number(monto))
    case 'cancelar_item':
      return conMonto(
        `Cancelación: ${dicho.cantidad}× ${dicho.nombre}`,
        Number(dicho.cantidad) * Number(dicho.precio),
      )
    case 'crear_pedido':
    case 'agregar_ronda': {
      const renglones = Array.isArray(dicho.renglones) ? dicho.renglones.map(Object) : []
      const platillos = renglones
        .slice(0, RENGLONES)
        .map(({ quantity, nombre }) => `${quantity}× ${nombre}`)
        .concat(renglones.length > RENGLONES ? '…' : [])
        .join(', ')
      const suma = renglones.reduce(
        (total, { quantity, precio_cliente }) => total + quantity * precio_cliente,
        0,
      )
      return conMonto(`${mesa ? `Mesa ${mesa}` : `Pedido ${folio ?? ''}`.trim()}: ${platillos}`, suma)
    }
    default:
      return null
  }
}

const conMonto = (texto: string, monto: number): string =>
  Number.isFinite(monto) ? `${texto} · ${formatearMoneda(monto)}` : texto
