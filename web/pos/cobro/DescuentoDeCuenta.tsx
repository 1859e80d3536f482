/*
 * Shows either the discount in force, with a button to remove it, or a button that opens
 * DialogoDescuento to choose one. The discount itself belongs to the parent: a choice and a
 * removal both leave through onCambio, and the new value comes back as descuento. Only whether the
 * dialog is open is kept here.
 */
import { Percent, X } from 'lucide-react'
import { useState } from 'react'
import { formatearImporte, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { DescuentoAplicado } from '@/pos/cobro/DescuentoAplicado.ts'
import { DialogoDescuento } from '@/pos/cobro/DialogoDescuento.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'

interface DescuentoDeCuentaProps {
  /**
   * Null means no discount and brings back the button to apply one.
   */
  readonly descuento: DescuentoAplicado | null
  /** What the discount takes off. */
  readonly monto: number
  /** What the account comes to without the discount. */
  readonly total: number
  readonly sinInternet: boolean
  readonly onCambio: (descuento: DescuentoAplicado | null) => void
}

/** The discount of an account, to choose one or to take it away. */
export function DescuentoDeCuenta({
  descuento,
  monto,
  total,
  sinInternet,
  onCambio,
}: DescuentoDeCuentaProps) {
  // Separate from descuento, so closing the dialog without applying leaves the discount as it was.
  const [eligiendo, setEligiendo] = useState(false)
  return (
    <section aria-label="Descuento" className="grid gap-2">
      <h3 className="font-semibold">
        Descuento <span className="font-normal text-muted-foreground">(opcional)</span>
      </h3>
      {descuento ? (
        <p className="flex items-center justify-between gap-2 rounded-xl bg-success/10 pl-4 text-sm">
          <span>
            {nombreDeDescuento(descuento)} = {formatearImporte(-monto)}
            {descuento.reason && ` · ${descuento.reason}`}
          </span>
          <BotonIcono icono={X} etiqueta="Quitar el descuento" onClick={() => onCambio(null)} />
        </p>
      ) : (
        <Button variant="outline" onClick={() => setEligiendo(true)}>
          <Percent aria-hidden />
          Aplicar descuento
        </Button>
      )}
      <DialogoDescuento
        abierto={eligiendo}
        onCerrar={() => setEligiendo(false)}
        onApply={onCambio}
        currentTotal={total}
        sinInternet={sinInternet}
      />
    </section>
  )
}

function nombreDeDescuento({ type, value }: DescuentoAplicado): string {
  // The three labels are built on each call and type picks one: a value of 15 reads 15% as a
  // percentage and as money when fixed, while a courtesy ignores the value.
  const nombres = {
    courtesy: 'Cortesía (100%)',
    percentage: `${value}%`,
    fixed: formatearMoneda(value, 'corto'),
  }
  return nombres[type]
}
