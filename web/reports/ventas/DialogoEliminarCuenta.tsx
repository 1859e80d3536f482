/*
 * Asks for a reason and then deletes all orders of an account in one call. The written reason goes
 * along with the ids. On success the dialog closes; on failure it stays open with the text kept,
 * so that it can be sent again.
 */
import { useState } from 'react'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { eliminarVenta, mensajeEliminarVenta } from '@/inventory/existencias/stock.ts'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

/**
 * Counted after trimming, so spaces around the text don't help: " abc " has 3.
 */
const LETRAS_DEL_MOTIVO = 5

interface DialogoEliminarCuentaProps {
  readonly cuenta: CuentaReporte
  /** Called after a refusal too: the list then shows what the backend holds. */
  readonly onIntentado: () => void
  readonly onCerrar: () => void
}

export function DialogoEliminarCuenta({ cuenta, onIntentado, onCerrar }: DialogoEliminarCuentaProps) {
  const [motivo, setMotivo] = useState('')
  const [eliminando, setEliminando] = useState(false)
  const incompleto = motivo.trim().length < LETRAS_DEL_MOTIVO

  async function eliminarCuentaReporte(): Promise<void> {
    // Checked here as well as through the disabled button, so no way of submitting the form gets
    // past it.
    if (incompleto) return avisar.error('Escribe el motivo para eliminar la venta')
    setEliminando(true)
    const ids = cuenta.orders.map(({ id }) => id)
    const { data, error, status } = await eliminarVenta(ids, `Eliminada desde Reportes: ${motivo.trim()}`)
    setEliminando(false)
    // Runs before the result is looked at, so that the list is refreshed in both cases.
    onIntentado()
    if (error) {
      // A refusal by the backend is shown in its own words; a network error, or an error without a
      // message, gets the general text.
      return avisar.error((!esErrorDeRed(error, status) && error.message) || 'Error al eliminar la venta')
    }
    avisar.exito(mensajeEliminarVenta(data))
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="¿Eliminar esta cuenta?"
      descripcion={`Esta acción no se puede deshacer. Se eliminarán ${cuenta.orders.length} pedido(s) y todos sus productos asociados.`}
      accion="Eliminar"
      destructiva
      disabled={incompleto}
      ocupado={eliminando}
      onEnviar={eliminarCuentaReporte}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Motivo">
        <AreaTexto
          autoFocus
          rows={2}
          placeholder="Motivo (obligatorio): por ejemplo, cuenta de prueba o pedido duplicado"
          value={motivo}
          onChange={(evento) => setMotivo(evento.target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
