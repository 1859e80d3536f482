import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { DeudaPorAcreedor } from '@/finance/gastos/deudasPorAcreedor.ts'
import type { Gasto } from '@/finance/gastos/Gasto.ts'
import { fechaCorta } from '@/finance/libros/fechasDeLibros.ts'

/** "a Don Luis $0.30 (2 gastos) · a La Espiga $80.00 (1 gasto)" */
export const textoDeDeudas = (deudas: readonly DeudaPorAcreedor[]): string =>
  deudas
    .map(
      ({ nombre, total, gastos }) =>
        `a ${nombre} ${formatearMoneda(total, 'libros')} (${cuantos(gastos, 'gasto')})`,
    )
    .join(' · ')

/** Where the expense comes from, as far as its receipt or a message has told. */
export const origenDeGasto = ({ supplier, source, registered_by_name }: Gasto): string =>
  [supplier, source === 'whatsapp' && 'WhatsApp', registered_by_name].filter(Boolean).join(' · ')

type PagoDeGasto = 'contado' | 'pendiente' | 'pagado'

export function pagoDeGasto({ por_pagar_a, pagado_en }: Gasto): PagoDeGasto {
  if (!por_pagar_a) return 'contado'
  return pagado_en ? 'pagado' : 'pendiente'
}

export const textoDePagado = ({ por_pagar_a, pagado_en }: Gasto): string =>
  `Pagado a ${por_pagar_a} · ${fechaCorta(pagado_en ?? '')}`
