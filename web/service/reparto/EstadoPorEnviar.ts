/** How far a delivery has come; it never goes back. What was cancelled has no place in this order. */
const RANGO_ESTADO_ENTREGA = { assigned: 0, en_route: 1, delivered: 2 } as const

export function rangoDeEntrega(estado: string): number | undefined {
  return Object.hasOwn(RANGO_ESTADO_ENTREGA, estado)
    ? RANGO_ESTADO_ENTREGA[estado as keyof typeof RANGO_ESTADO_ENTREGA]
    : undefined
}

/** The order as the driver had it in his hands: by then it may be cancelled, or somebody else's. */
interface PedidoEnPuerta {
  readonly sucursal: string
  readonly numero: string | null
  /** What he had to ask for; 0 where it was paid. */
  readonly cobra: number
}

/** A press of the driver's that the backend has not heard of yet. Times are in ISO 8601. */
export interface EstadoPorEnviar {
  /** The delivery's id. */
  readonly id: string
  readonly status: 'en_route' | 'delivered'
  /** Who the delivery is for, when a message has to tell it. */
  readonly etiqueta?: string
  /** What its managers read where the backend refuses it; missing in queues of earlier versions. */
  readonly pedido?: PedidoEnPuerta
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
  { id, status, etiqueta, pedido }: Pick<EstadoPorEnviar, 'id' | 'status' | 'etiqueta' | 'pedido'>,
  ahora: number,
): readonly EstadoPorEnviar[] {
  const anterior = cola.find((estado) => estado.id === id)
  if (anterior && Number(rangoDeEntrega(anterior.status)) >= Number(rangoDeEntrega(status))) return cola
  const hora = new Date(ahora).toISOString()
  const nombre = etiqueta ?? anterior?.etiqueta
  const startedAt = anterior?.startedAt ?? (status === 'en_route' ? hora : undefined)
  return [
    ...cola.filter((estado) => estado !== anterior),
    {
      id,
      status,
      ...(nombre && { etiqueta: nombre }),
      ...(pedido && { pedido }),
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
  const ultimos = new Map(recuperados.map((estado) => [estado.id, estado]))
  for (const estado of cola) {
    const otro = ultimos.get(estado.id)
    if (!otro || Number(rangoDeEntrega(estado.status)) >= Number(rangoDeEntrega(otro.status)))
      ultimos.set(estado.id, estado)
  }
  return [...ultimos.values()]
}
