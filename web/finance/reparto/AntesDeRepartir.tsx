/*
 * Sums up, above the distribution itself, what could make its figures wrong: debts still to be
 * paid and things that the month lacks. It calculates nothing beyond the total of the debts and
 * keeps no state. The tick to go ahead regardless belongs to the parent, which hands down its
 * value and, where it may be changed, a setter.
 */
import { CircleCheck } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreDeMes } from '@/core/fechas/meses.ts'
import type { DeudaPorAcreedor } from '@/finance/gastos/deudasPorAcreedor.ts'
import { Casilla } from '@/ui/Casilla.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

interface AntesDeRepartirProps {
  readonly mes: string
  readonly deudas: readonly DeudaPorAcreedor[]
  /**
   * Each text is also its list key, so no two may be equal. An empty list shows the green line
   * instead.
   */
  readonly pendientes: readonly string[]
  /**
   * Only displayed here; the parent also uses it to unlock the registration.
   */
  readonly deTodosModos: boolean
  /** Null for whoever cannot decide it, or where there is nothing left to decide. */
  readonly onDeTodosModos: ((si: boolean) => void) | null
}

/** What people should know before they take money out. */
export function AntesDeRepartir({
  mes,
  deudas,
  pendientes,
  deTodosModos,
  onDeTodosModos,
}: AntesDeRepartirProps) {
  // Debts of 1200 and 300 give 1500; without debts it is 0 and the paragraph is left out.
  const porPagar = deudas.reduce((suma, { total }) => suma + total, 0)
  return (
    <Seccion titulo="Antes de repartir">
      {porPagar > 0 && (
        <p className="text-sm text-pretty">
          <strong>Por pagar {formatearMoneda(porPagar)}:</strong>{' '}
          {deudas.map(({ nombre, total }) => `a ${nombre} ${formatearMoneda(total)}`).join(' · ')}. Cuenta
          como gasto en el mes de su fecha; si capturas el dinero disponible, se descuenta de él.
        </p>
      )}
      {pendientes.length === 0 ? (
        <p className="flex items-center gap-2 text-sm text-success">
          <CircleCheck aria-hidden className="size-4 shrink-0" />
          Todo capturado para {nombreDeMes(mes).toLowerCase()}.
        </p>
      ) : (
        <div className="grid gap-2 text-sm">
          <ul className="grid list-disc gap-1 pl-5 marker:text-warning">
            {pendientes.map((pendiente) => (
              <li key={pendiente}>{pendiente}</li>
            ))}
          </ul>
          <p className="text-muted-foreground">
            Con esto pendiente, la ganancia no es definitiva y podrías repartir de más.
          </p>
          {onDeTodosModos && (
            <Casilla valor={deTodosModos} onCambio={onDeTodosModos}>
              Repartir de todos modos
            </Casilla>
          )}
        </div>
      )}
    </Seccion>
  )
}
