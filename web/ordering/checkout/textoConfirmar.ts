import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import {
  AVISO_PAUSA_EN_LINEA,
  type EstadoHorario,
  SIN_PEDIDOS_EN_LINEA,
} from '@/core/pedidos/estadoHorarioWeb.ts'
import type { Cobertura } from '@/ordering/checkout/coberturaEntrega.ts'

interface Confirmacion {
  readonly horario: EstadoHorario
  readonly cobertura: Cobertura
  readonly conTarjeta: boolean
  /** Null as long as it is not known. */
  readonly total: number | null
  /** The step of a guest who makes an account on the way. */
  readonly registro: 'no' | 'mandarCodigo' | 'crear'
}

/** What the last button says; why not, where it cannot be pressed. */
export function textoConfirmar({ horario, cobertura, conTarjeta, total, registro }: Confirmacion): string {
  if (!horario.open) {
    if (horario.label === AVISO_PAUSA_EN_LINEA) return 'Pedidos en línea en pausa'
    return horario.label === SIN_PEDIDOS_EN_LINEA ? 'Sin pedidos en línea' : 'Cerrado · vuelve en el horario'
  }
  const sinEntrega = textoSinEntrega(cobertura)
  if (sinEntrega) return sinEntrega
  if (registro === 'mandarCodigo') return 'Enviar código por SMS'
  const accion = conTarjeta ? 'Pagar con tarjeta' : 'Confirmar pedido'
  const texto = registro === 'crear' ? `Crear cuenta y ${accion.toLowerCase()}` : accion
  return total === null ? texto : `${texto} · ${formatearMoneda(total)}`
}

/** Why nothing can be brought to the address; null where it can, or nobody knows yet. */
export function textoSinEntrega(cobertura: Cobertura): string | null {
  switch (cobertura) {
    case 'fuera':
      return 'Fuera de la zona de reparto'
    case 'sin_zonas':
      return 'Sin domicilio en línea · elige recoger'
    default:
      return null
  }
}
