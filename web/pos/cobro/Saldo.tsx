import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface SaldoProps {
  readonly texto: string
  readonly monto: number
  readonly alerta?: boolean
}

/** What is missing still, or what goes back to the customer. */
export function Saldo({ texto, monto, alerta }: SaldoProps) {
  return (
    <p
      role="status"
      className={unirClases(
        'flex flex-wrap items-center justify-between gap-x-2 rounded-xl px-4 py-2 leading-tight font-semibold',
        alerta ? 'bg-warning/12 text-warning' : 'bg-success/12 text-success',
      )}
    >
      <span>{texto}</span>
      <span className="text-xl tabular-nums">{formatearImporte(monto)}</span>
    </p>
  )
}
