/*
 * Shows name, phone and address for a delivery and the cleaned customer notes for an order of
 * whatever type, or nothing when there is neither.
 */
import { limpiarIndicaciones } from '@/core/texto/limpiarIndicaciones.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

/** Who gets a delivery, and what the customer asked for with the order. */
export function DatosDeEntrega({ cuenta }: { readonly cuenta: CuentaAbierta }) {
  const indicaciones = limpiarIndicaciones(cuenta.orderNotes)
  // A phone number alone does not bring up the block: a name or an address has to be there.
  const aDomicilio = cuenta.orderType === 'delivery' && (cuenta.customerName || cuenta.customerAddress)
  // Returning here keeps an empty grey box off the dialog.
  if (!aDomicilio && !indicaciones) return null
  return (
    <div className="grid gap-1 rounded-xl bg-muted p-4 text-sm">
      {aDomicilio && (
        <>
          <p className="font-semibold">{cuenta.customerName}</p>
          <p className="tabular-nums">{formatearTelefono(cuenta.customerPhone)}</p>
          <p>{cuenta.customerAddress}</p>
        </>
      )}
      {indicaciones && <p>Indicaciones del cliente: {indicaciones}</p>}
    </div>
  )
}
