/*
 * Renders the amounts of a call from totals worked out elsewhere; nothing is added up here. The
 * full breakdown also contains the notice about the delivery minimum, which can be placed on its
 * own too.
 */
import { formatearCambio, formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { TotalesLlamada } from '@/service/callcenter/useTotalesLlamada.ts'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TotalesDeLlamadaProps {
  readonly totales: TotalesLlamada
  /** Whether to show also what the dishes come to, and what is missing to the minimum. */
  readonly desglosado?: boolean
}

/**
 * An `envio` of 0 still gets its row; only null leaves it out. The discount arrives as a positive
 * amount and is negated for display. While `calculando` holds, the amounts stay visible but
 * dimmed.
 */
export function TotalesDeLlamada({ totales, desglosado }: TotalesDeLlamadaProps) {
  const { subtotal, descuento, envio, total, calculando } = totales
  return (
    <div className={unirClases('grid gap-1.5 text-sm tabular-nums', calculando && 'opacity-60')}>
      <Importes>
        {desglosado && <Importe nombre="Subtotal" monto={formatearImporte(subtotal)} />}
        {descuento && (
          <Importe
            nombre={descuento.motivo}
            monto={formatearCambio(-descuento.monto)}
            className="text-success"
          />
        )}
        {envio !== null && <Importe nombre="Envío" monto={formatearImporte(envio)} />}
        <Importe
          nombre="Total"
          monto={formatearImporte(total)}
          className="font-display text-xl font-semibold"
        />
      </Importes>
      {desglosado && <FaltaParaMinimo totales={totales} className="max-lg:hidden" />}
    </div>
  )
}

interface FaltaParaMinimoProps {
  readonly totales: TotalesLlamada
  /**
   * Required because the notice is placed twice, and each place hides it at the screen width where
   * the other shows it.
   */
  readonly className: string
}

export function FaltaParaMinimo({ totales: { faltaParaMinimo }, className }: FaltaParaMinimoProps) {
  // Zero means that the minimum is reached exactly, so nothing is shown.
  if (faltaParaMinimo <= 0) return null
  return (
    <p className={unirClases('text-sm text-warning tabular-nums', className)}>
      Faltan {formatearImporte(faltaParaMinimo)} para el mínimo a domicilio.
    </p>
  )
}
