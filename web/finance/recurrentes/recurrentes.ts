import { SEMANA } from '@/core/fechas/semana.ts'
import { mensualizar } from '@/finance/montos/mensualizar.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export const frecuenciasNomina: readonly OpcionDeSelector<string>[] = [
  { valor: 'weekly', etiqueta: 'Semanal' },
  { valor: 'biweekly', etiqueta: 'Quincenal' },
  { valor: 'monthly', etiqueta: 'Mensual' },
]

export const frecuenciasFijos: readonly OpcionDeSelector<string>[] = [
  { valor: 'daily', etiqueta: 'Diario' },
  ...frecuenciasNomina,
]

export const categoriasFijos: readonly OpcionDeSelector<string>[] = [
  { valor: 'rent', etiqueta: 'Renta' },
  { valor: 'utilities', etiqueta: 'Servicios (Luz, Agua, Gas)' },
  { valor: 'internet', etiqueta: 'Internet/Teléfono' },
  { valor: 'insurance', etiqueta: 'Seguros' },
  { valor: 'maintenance', etiqueta: 'Mantenimiento' },
  { valor: 'licenses', etiqueta: 'Licencias/Permisos' },
  { valor: 'other', etiqueta: 'Otro' },
]

export const diasDeDescanso: readonly OpcionDeSelector<string>[] = SEMANA.map(({ ingles, nombre }) => ({
  valor: ingles,
  etiqueta: nombre,
}))

interface Recurrente {
  readonly monto: number
  readonly frecuencia: string
  readonly activo: boolean
}

/** What active lines come to in an average month. */
export const totalMensual = (lineas: readonly Recurrente[]): number =>
  lineas.reduce(
    (suma, { monto, frecuencia, activo }) => suma + (activo ? mensualizar(monto, frecuencia) : 0),
    0,
  )

const COMISION_TERMINAL = 0.035

/** What the terminal's service keeps of the card payments, with its tax. */
export const comisionTerminal = (cobrado: number, tasaImpuesto: number): number =>
  cobrado * COMISION_TERMINAL * (1 + tasaImpuesto)
