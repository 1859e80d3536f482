import { useState } from 'react'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { CuentaEncargado } from '@/inventory/encargado/CuentaEncargado.ts'
import { eliminarVenta, mensajeEliminarVenta } from '@/inventory/existencias/stock.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoEliminarCuentaProps {
  readonly cuenta: CuentaEncargado
  /** Called after a refusal too: the table then shows what the backend holds. */
  readonly onIntentado: () => void
  readonly onCerrar: () => void
}

export function DialogoEliminarCuenta({ cuenta, onIntentado, onCerrar }: DialogoEliminarCuentaProps) {
  const [justificacion, setJustificacion] = useState('')
  const [eliminando, setEliminando] = useState(false)

  async function eliminarCuentaEncargado(): Promise<void> {
    setEliminando(true)
    const ids = cuenta.orders.map(({ id }) => id)
    const { data, error, status } = await eliminarVenta(ids, justificacion.trim())
    setEliminando(false)
    onIntentado()
    if (error) {
      return avisar.error(
        (!esErrorDeRed(error, status) && error.message) ||
          'No se pudo eliminar la venta. Revisa tu conexión e intenta de nuevo.',
      )
    }
    avisar.exito(mensajeEliminarVenta(data))
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="¿Eliminar esta cuenta?"
      descripcion={`Esta acción quedará registrada. Se eliminarán ${cuenta.orders.length} pedido(s) por un total de ${formatearImporte(cuenta.totalAmount)}.`}
      accion="Eliminar"
      destructiva
      disabled={!justificacion.trim()}
      ocupado={eliminando}
      onEnviar={eliminarCuentaEncargado}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Justificación (obligatoria)">
        <AreaTexto
          autoFocus
          placeholder="Escribe el motivo de la eliminación..."
          value={justificacion}
          onChange={(evento) => setJustificacion(evento.target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
