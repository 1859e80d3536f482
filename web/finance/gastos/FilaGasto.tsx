/*
 * Lays out one expense as a row: its data, receipt and actions, and below them its origin, payment
 * state and receipt lines. What pagoDeGasto answers decides which payment button, text and badge
 * appear. The row keeps no state and writes nothing; each action goes to the parent through a
 * callback, and the result comes back as new props.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { categoriasGasto } from '@/finance/gastos/categoriasGasto.ts'
import type { Gasto, PartidasDeGasto } from '@/finance/gastos/Gasto.ts'
import { origenDeGasto, pagoDeGasto, textoDePagado } from '@/finance/gastos/textosDeGasto.ts'
import { etiquetaDeCategoria } from '@/finance/registros/etiquetaDeCategoria.ts'
import { FilaRegistro } from '@/finance/registros/FilaRegistro.tsx'
import { VerComprobante } from '@/finance/registros/VerComprobante.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface FilaGastoProps {
  readonly gasto: Gasto
  /**
   * Undefined while the counts are still being read, or when they hold no entry for this expense;
   * the row then offers no breakdown.
   */
  readonly partidas: PartidasDeGasto | undefined
  /** Something is being written. */
  readonly ocupado: boolean
  /**
   * Gets the state wanted, not the present one: true from "Marcar pagado", false from "Deshacer".
   */
  readonly onPagar: (pagado: boolean) => void
  readonly onDesglose: () => void
  readonly onEditar: () => void
  readonly onEliminar: () => void
}

export function FilaGasto({
  gasto,
  partidas,
  ocupado,
  onPagar,
  onDesglose,
  onEditar,
  onEliminar,
}: FilaGastoProps) {
  const { name, amount, expense_date, category, evidence_url, por_pagar_a, needs_review } = gasto
  // Any answer other than "pendiente" or "pagado" gives a row with no payment button, which is the
  // case of an expense that was never owed.
  const pago = pagoDeGasto(gasto)
  const origen = origenDeGasto(gasto)
  // The review badge and the debt badge are independent, and their paragraph is drawn if either
  // applies, so no empty line takes up room. With 5 lines of which 2 are pending, the breakdown
  // button reads "Desglose (5) · 2 por resolver"; with none pending, just "Desglose (5)".
  return (
    <FilaRegistro
      fecha={expense_date}
      nombre={name}
      monto={formatearMoneda(amount, 'libros')}
      categoria={etiquetaDeCategoria(categoriasGasto, category)}
      comprobante={<VerComprobante referencia={evidence_url} nombre={name} titulo="Evidencia del Gasto" />}
      acciones={
        <>
          {pago === 'pendiente' && (
            <Button
              variant="outline"
              size="sm"
              disabled={ocupado}
              onClick={() => onPagar(true)}
              className="pointer-coarse:h-11"
            >
              Marcar pagado
            </Button>
          )}
          {pago === 'pagado' && (
            <Button
              variant="ghost"
              size="sm"
              disabled={ocupado}
              onClick={() => onPagar(false)}
              className="pointer-coarse:h-11"
            >
              Deshacer
            </Button>
          )}
          <BotonIcono icono={Pencil} etiqueta={`Editar ${name}`} onClick={onEditar} />
          <BotonIcono icono={Trash2} etiqueta={`Eliminar ${name}`} onClick={onEliminar} />
        </>
      }
    >
      {origen && <p>{origen}</p>}
      {pago === 'pagado' && <p>{textoDePagado(gasto)}</p>}
      {(needs_review || pago === 'pendiente') && (
        <p className="flex flex-wrap gap-1.5 pt-0.5">
          {needs_review && <Insignia tono="info">Revisar</Insignia>}
          {pago === 'pendiente' && <Insignia tono="alerta">Pendiente · {por_pagar_a}</Insignia>}
        </p>
      )}
      {partidas && (
        <button
          type="button"
          onClick={onDesglose}
          className="-my-1 py-1 text-left font-medium text-enfasis hover:underline pointer-coarse:-my-2 pointer-coarse:py-3"
        >
          Desglose ({partidas.partidas})
          {partidas.pendientes > 0 && (
            <span className="text-warning"> · {partidas.pendientes} por resolver</span>
          )}
        </button>
      )}
    </FilaRegistro>
  )
}
