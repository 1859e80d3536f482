import { useState } from 'react'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { nombreDeCuenta } from '@/core/pedidos/tiposDePedido.ts'
import { cambioDeTotal, esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { type CuentaVendida, senasDeCuenta } from '@/inventory/cuentas/CuentaVendida.ts'
import { leerCuentaVendida } from '@/inventory/cuentas/leerCuentaVendida.ts'
import { eliminarVenta, mensajeEliminarVenta } from '@/inventory/existencias/stock.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoEliminarCuentaProps {
  readonly cuenta: CuentaVendida
  /** What the deletion of this account brings with it. */
  readonly advertencia: (cuenta: CuentaVendida) => string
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
  cuenta: alAbrir,
  advertencia,
  etiqueta,
  ejemplo,
  letras = 1,
  prefijo = '',
  siFalla,
  onIntentado,
  onCerrar,
}: DialogoEliminarCuentaProps) {
  const [cuenta, setCuenta] = useState(alAbrir)
  const [motivo, setMotivo] = useState('')

  const { volverAVer, aviso } = useLoVisto(async () => {
    // If it cannot be read, the next press is refused once more.
    const actual = await leerCuentaVendida(cuenta).catch(() => cuenta)
    if (!actual) {
      avisar.error('La cuenta ya no está', { descripcion: 'Otra persona la canceló o la eliminó.' })
      onCerrar()
      return
    }
    setCuenta(actual)
    return [
      cambioDeTotal(cuenta.totalAmount, actual.totalAmount),
      actual.isClosed && !cuenta.isClosed && 'Ya se cobró.',
    ]
      .filter(Boolean)
      .join(' ')
  })

  async function eliminar(): Promise<void> {
    const { data, error } = await eliminarVenta(cuenta, prefijo + motivo.trim())
    if (esCambio(error)) await volverAVer()
    onIntentado()
    if (esCambio(error)) return
    if (error) return avisar.error((!esErrorDeRed(error) && error.message) || siFalla)
    avisar.exito(mensajeEliminarVenta(data))
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="¿Eliminar esta cuenta?"
      descripcion={
        <>
          <span className="mb-2 block font-medium text-foreground">
            {nombreDeCuenta(cuenta)}
            {cuenta.orderNumber && ` #${cuenta.orderNumber}`} · {senasDeCuenta(cuenta)}
          </span>
          {advertencia(cuenta)}
          {cuenta.orders.some(({ payment_method }) => payment_method === 'tarjeta_web') &&
            ' Lo que se pagó en línea regresa a la tarjeta del cliente.'}
          {' Si la capturas de nuevo, avisa a cocina: le llegará otra vez.'}
        </>
      }
      accion="Eliminar"
      destructiva
      disabled={motivo.trim().length < letras}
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
      {aviso}
    </DialogoFormulario>
  )
}
