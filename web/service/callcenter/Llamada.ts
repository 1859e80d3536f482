import type { Fila } from '@/core/backend/Fila.ts'
import type { Cliente } from '@/core/clientes/altaDeClientes.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { LineaLlamada } from '@/service/callcenter/LineaLlamada.ts'

export const PASOS_LLAMADA = ['Cliente', 'Entrega', 'Pedido', 'Confirmar'] as const
export type PasoLlamada = (typeof PASOS_LLAMADA)[number]

export const FORMAS_PAGO_LLAMADA = [
  { valor: 'efectivo', etiqueta: 'Efectivo (al recibir)' },
  { valor: 'transferencia', etiqueta: 'Transferencia' },
  { valor: 'tarjeta', etiqueta: 'Tarjeta (terminal al recibir)' },
] as const

export type DireccionLlamada = Pick<
  Fila<'customer_addresses'>,
  'id' | 'address' | 'cross_streets' | 'notes' | 'latitude' | 'longitude' | 'is_default'
>

/** Where the map has found the address `dir`. For any other text it does not hold. */
export interface PuntoGeocodificado extends Punto {
  readonly dir: string
}

/** Who is on the line, as far as the agent knows. */
export type QuienLlama =
  | { readonly tipo: 'porBuscar' | 'noEncontrado' }
  | {
      readonly tipo: 'cliente'
      readonly cliente: Cliente
      readonly direcciones: readonly DireccionLlamada[]
    }

/** All that the agent has taken down in one call. */
export interface Llamada {
  readonly paso: PasoLlamada
  /** The number by which the backend knows the order again when it is sent a second time. */
  readonly numero: string
  readonly telefono: string
  readonly quien: QuienLlama
  readonly tipo: 'delivery' | 'pickup'
  /** One of the customer's saved addresses; null for the one that was typed. */
  readonly direccionId: string | null
  readonly direccionNueva: string
  readonly punto: PuntoGeocodificado | null
  /** The text that the map did not find last. */
  readonly noUbicada: string
  readonly sucursal: string | null
  /** The branch as the agent chose it, for an address that is not on the map. */
  readonly sucursalManual: string | null
  readonly lineas: readonly LineaLlamada[]
  readonly formaPago: (typeof FORMAS_PAGO_LLAMADA)[number]['valor']
}

const SIN_DESTINO = {
  direccionId: null,
  direccionNueva: '',
  punto: null,
  noUbicada: '',
  sucursal: null,
  sucursalManual: null,
} satisfies Partial<Llamada>

export function nuevaLlamada(): Llamada {
  return {
    paso: 'Cliente',
    numero: nuevoNumeroPedidoLlamada(),
    telefono: '',
    quien: { tipo: 'porBuscar' },
    tipo: 'delivery',
    ...SIN_DESTINO,
    lineas: [],
    formaPago: 'efectivo',
  }
}

/** The call with another customer and without the last one's address: the food would go to whoever called before. */
export function cambiarQuienLlama(llamada: Llamada, quien: QuienLlama): Llamada {
  // The customer was found for a number that the agent has changed since.
  const deOtro = quien.tipo === 'cliente' && !esSuTelefono(quien.cliente, llamada.telefono)
  return { ...llamada, quien: deOtro ? { tipo: 'porBuscar' } : quien, ...SIN_DESTINO }
}

/**
 * The call with another number, and so with nobody found yet: "Continuar" would go on with the customer of the last
 * one.
 */
export function cambiarTelefono(llamada: Llamada, telefono: string): Llamada {
  const cambiada = { ...llamada, telefono }
  return llamada.quien.tipo === 'cliente' && !esSuTelefono(llamada.quien.cliente, telefono)
    ? cambiarQuienLlama(cambiada, { tipo: 'porBuscar' })
    : cambiada
}

function esSuTelefono({ phone }: Pick<Cliente, 'phone'>, telefono: string): boolean {
  return telefonoDiezDigitos(phone) === telefonoDiezDigitos(telefono)
}

function nuevoNumeroPedidoLlamada(): string {
  return `CC-${nuevoUuid().slice(0, 12)}`
}
