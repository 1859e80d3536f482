/** How far a delivery has come; it never goes back. What was cancelled has no place in this order. */
const AVANCE: readonly string[] = ['assigned', 'en_route', 'delivered']

export const rangoDeEntrega = (estado: string): number => AVANCE.indexOf(estado)

/** The order as the driver had it in his hands: by then it may be cancelled, or somebody else's. */
interface PedidoEnPuerta {
  readonly sucursal: string
  readonly numero: string | null
  /** What he had to ask for; 0 where it was paid. */
  readonly cobra: number
}

/** What a driver has pressed. */
export interface Avance {
  /** The delivery's id. */
  readonly id: string
  readonly status: 'en_route' | 'delivered'
  /** Who the delivery is for, when a message has to tell it. */
  readonly etiqueta?: string | undefined
  /** What its managers read where the backend refuses it; missing in queues of earlier versions. */
  readonly pedido?: PedidoEnPuerta | undefined
}

/** A press of the driver's that the backend has not heard of yet. Times are in ISO 8601. */
export interface EstadoPorEnviar extends Avance {
  readonly startedAt?: string
  readonly deliveredAt?: string
  /** How many attempts have failed. */
  readonly intentos: number
  /** Milliseconds since 1970. */
  readonly siguienteIntento: number
}

/**
 * Adds a press. Of one delivery only the last press waits, with the times of both steps. Pressing twice changes
 * nothing.
 */
export function encolarEstado(
  cola: readonly EstadoPorEnviar[],
  avance: Avance,
  ahora: number,
): readonly EstadoPorEnviar[] {
  const { id, status, etiqueta } = avance
  const anterior = cola.find((estado) => estado.id === id)
  if (anterior && rangoDeEntrega(anterior.status) >= rangoDeEntrega(status)) return cola
  const hora = new Date(ahora).toISOString()
  const startedAt = anterior?.startedAt ?? (status === 'en_route' ? hora : undefined)
  return [
    ...cola.filter((estado) => estado !== anterior),
    {
      ...avance,
      etiqueta: etiqueta ?? anterior?.etiqueta,
      ...(startedAt && { startedAt }),
      ...(status === 'delivered' && { deliveredAt: hora }),
      intentos: 0,
      siguienteIntento: ahora,
    },
  ]
}

/** Both queues in one: of each delivery the later press. One that has arrived already is sent again, which changes nothing. */
export function conRecuperados(
  cola: readonly EstadoPorEnviar[],
  recuperados: readonly EstadoPorEnviar[],
): readonly EstadoPorEnviar[] {
  const porAvance = [...recuperados, ...cola].toSorted(
    (uno, otro) => rangoDeEntrega(uno.status) - rangoDeEntrega(otro.status),
  )
  return [...new Map(porAvance.map((estado) => [estado.id, estado])).values()]
}
