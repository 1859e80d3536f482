import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { Selector } from '@/ui/Selector.tsx'

interface SelectorMesGastosProps {
  /** A month as `YYYY-MM`, or "todos". */
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

/**
 * Chooses the month whose records a list shows: one of the last twelve, an older one that a record has brought up, or
 * all.
 */
export function SelectorMesGastos({ valor, onCambio }: SelectorMesGastosProps) {
  const meses = ultimosMeses(12)
  if (valor !== 'todos' && !meses.includes(valor)) meses.push(valor)
  return (
    <Selector
      aria-label="Mes"
      valor={valor}
      onCambio={onCambio}
      opciones={[
        ...meses.map((mes) => ({ valor: mes, etiqueta: nombreDeMes(mes) })),
        { valor: 'todos', etiqueta: 'Todos los meses' },
      ]}
      className="w-48"
    />
  )
}

/** Whether a record of this date (`YYYY-MM-DD`) belongs to the chosen month. */
export const esDelMes = (fecha: string, mes: string): boolean => mes === 'todos' || fecha.startsWith(mes)
