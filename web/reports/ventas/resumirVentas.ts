import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { VentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import type { MetodoDeVenta } from '@/payments/MetodoPago.ts'

/** What the sales of a period come to. What is still open stands apart: nobody has paid it yet. */
export interface ResumenDeVentas {
  readonly totalVentas: number
  readonly cuentasCerradas: number
  readonly cuentasAbiertas: number
  readonly ventaAbierta: number
  readonly ticketPromedio: number
  readonly envios: number
  readonly propinas: number
  readonly propinasDetalle: readonly { readonly etiqueta: string; readonly monto: number }[]
  readonly metodos: readonly { readonly metodo: string; readonly etiqueta: string; readonly monto: number }[]
  readonly local: number
  readonly web: number
}

const NOMBRES: Record<MetodoDeVenta, string> = {
  tarjeta: 'Tarjeta local',
  tarjeta_web: 'Tarjeta web',
  efectivo: 'Efectivo',
  transferencia: 'Transferencia',
  app: 'App',
}
const METODOS = Object.entries(NOMBRES).map(([metodo, etiqueta]) => ({ metodo, etiqueta }))
const CON_PROPINA = [
  { metodo: 'efectivo', etiqueta: 'efectivo' },
  { metodo: 'tarjeta', etiqueta: 'tarjeta local' },
  { metodo: 'tarjeta_web', etiqueta: 'tarjeta web' },
  { metodo: 'transferencia', etiqueta: 'transferencia' },
]

export function resumirVentas({ dias, metodos, canales }: VentasPeriodo): ResumenDeVentas {
  const ventaAbierta = sumar(dias, ({ por_cobrar }) => por_cobrar)
  const totalVentas = sumar(dias, ({ venta }) => venta)
  const cuentasCerradas = sumar(dias, ({ cuentas }) => cuentas)
  const cuentasAbiertas = sumar(dias, ({ cuentas_abiertas }) => cuentas_abiertas)
  const web = sumar(
    canales.filter(({ canal }) => canal === 'web'),
    ({ venta }) => venta,
  )
  const conocidos = new Set(METODOS.map(({ metodo }) => metodo))
  const de = (buscado: string) => metodos.filter(({ metodo }) => metodo === buscado)
  return {
    totalVentas,
    cuentasCerradas,
    cuentasAbiertas,
    ventaAbierta,
    ticketPromedio: cuentasCerradas > 0 ? totalVentas / cuentasCerradas : 0,
    envios: sumar(dias, ({ envios }) => envios),
    propinas: sumar(dias, ({ propinas }) => propinas),
    propinasDetalle: CON_PROPINA.map(({ metodo, etiqueta }) => ({
      etiqueta,
      monto: sumar(de(metodo), ({ propina }) => propina),
    })),
    metodos: [
      ...METODOS.map((uno) => ({ ...uno, monto: sumar(de(uno.metodo), ({ venta }) => venta) })),
      {
        metodo: 'otros',
        etiqueta: 'Otros',
        monto: sumar(
          metodos.filter(({ metodo }) => !conocidos.has(metodo)),
          ({ venta }) => venta,
        ),
      },
    ],
    local: redondearCentavos(totalVentas - web),
    web,
  }
}

function sumar<Cosa>(cosas: readonly Cosa[], cuanto: (cosa: Cosa) => number): number {
  return redondearCentavos(cosas.reduce((suma, cosa) => suma + cuanto(cosa), 0))
}
