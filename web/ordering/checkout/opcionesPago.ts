type TipoPedido = 'pickup' | 'delivery'

interface OpcionPago {
  readonly valor: 'efectivo' | 'transferencia' | 'tarjeta' | 'sucursal' | 'tarjeta_online'
  readonly etiqueta: string
  readonly enLinea: boolean
}

interface ContextoPago {
  /** Whether the restaurant takes cards on its site. */
  readonly tarjetaEnLinea: boolean
  /** Whether a promotion takes something off: such an order is paid when it is handed over. */
  readonly hayPromo: boolean
  /** How the customer likes to pay at the door: the driver is told, and brings what it takes. */
  readonly preferida?: string | null
}

const OPCIONES: Readonly<Record<TipoPedido, readonly [OpcionPago, OpcionPago]>> = {
  delivery: [
    { valor: 'efectivo', etiqueta: 'Efectivo (al recibir)', enLinea: false },
    { valor: 'tarjeta_online', etiqueta: 'Tarjeta de crédito/débito (pagar ahora)', enLinea: true },
  ],
  pickup: [
    { valor: 'sucursal', etiqueta: 'Pagar al recoger en sucursal', enLinea: false },
    { valor: 'tarjeta_online', etiqueta: 'Pagar ahora con tarjeta', enLinea: true },
  ],
}

const EN_LA_PUERTA: readonly OpcionPago[] = [
  { valor: 'transferencia', etiqueta: 'Transferencia (al recibir)', enLinea: false },
  { valor: 'tarjeta', etiqueta: 'Tarjeta en terminal (al recibir)', enLinea: false },
]

export function opcionesPago(
  tipo: TipoPedido,
  { tarjetaEnLinea, hayPromo, preferida }: ContextoPago,
): readonly OpcionPago[] {
  const suya = tipo === 'delivery' ? EN_LA_PUERTA.filter(({ valor }) => valor === preferida) : []
  return [...suya, ...OPCIONES[tipo].filter(({ enLinea }) => !enLinea || (tarjetaEnLinea && !hayPromo))]
}

/** What was chosen, or liked best the last time, as long as it is offered for this order. */
export function metodoPagoElegido(
  tipo: TipoPedido,
  elegido: string | null,
  contexto: ContextoPago,
): OpcionPago['valor'] {
  const opciones = opcionesPago(tipo, contexto)
  return (opciones.find(({ valor }) => valor === elegido) ?? OPCIONES[tipo][0]).valor
}
