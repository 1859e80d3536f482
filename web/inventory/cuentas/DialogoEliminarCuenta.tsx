import { useState } from 'react'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { type CuentaVendida, senasDeCuenta } from '@/inventory/cuentas/CuentaVendida.ts'
import { eliminarVenta, mensajeEliminarVenta } from '@/inventory/existencias/stock.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoEliminarCuentaProps {
  readonly cuenta: CuentaVendida
  /** "Mesa 4", "Para Llevar" */
  readonly nombre: string
  /** What the deletion brings with it. */
  readonly advertencia: string
  readonly etiqueta: string
  readonly ejemplo: string
  /** The shortest reason that is taken. */
  readonly letras?: number
  /** Stands before the reason in the record of deleted sales. */
  readonly prefijo?: string
  /** What is said of a failure without words of its own. */
  readonly siFalla: string
  /** Called after a refusal too: the list then shows what the backend holds. */
  readonly onIntentado: () => void
  readonly onCerrar: () => void
}

/** Asks for the reason, and says which account it is about: the row may be one of dozens that look alike. */
export function DialogoEliminarCuenta({
  cuenta,
  nombre,
  advertencia,
  etiqueta,
  ejemplo,
  letras = 1,
  prefijo = '',
  siFalla,
  onIntentado,
  onCerrar,
}: DialogoEliminarCuentaProps) {
  const [motivo, setMotivo] = useState('')
  const [eliminando, setEliminando] = useState(false)

  async function eliminar(): Promise<void> {
    setEliminando(true)
    const ids = cuenta.orders.map(({ id }) => id)
    const { data, error, status } = await eliminarVenta(ids, prefijo + motivo.trim())
    setEliminando(false)
    onIntentado()
    if (error) return avisar.error((!esErrorDeRed(error, status) && error.message) || siFalla)
    avisar.exito(mensajeEliminarVenta(data))
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="¿Eliminar esta cuenta?"
      descripcion={
        <>
          <span className="mb-2 block font-medium text-foreground">
            {nombre}
            {cuenta.orderNumber && ` #${cuenta.orderNumber}`} · {senasDeCuenta(cuenta)}
          </span>
          {advertencia}
          {cuenta.orders.some(({ payment_method }) => payment_method === 'tarjeta_web') &&
            ' Lo que se pagó en línea regresa a la tarjeta del cliente.'}
        </>
      }
      accion="Eliminar"
      destructiva
      disabled={motivo.trim().length < letras}
      ocupado={eliminando}
      onEnviar={eliminar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta={etiqueta}>
        <AreaTexto
          autoFocus
          rows={2}
          placeholder={ejemplo}
          value={motivo}
          onChange={(evento) => setMotivo(evento.target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
