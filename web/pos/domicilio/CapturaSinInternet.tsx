/*
 * Shows the form for a delivery whose customer cannot be looked up, and hands on what was typed as
 * a customer without ids. The texts live with the caller, so they do not depend on this form
 * staying mounted.
 */
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { CampoEscrito, type Escritura } from '@/pos/domicilio/CampoEscrito.tsx'
import { type ClienteDomicilio, domicilioEscrito } from '@/pos/domicilio/ClienteDomicilio.ts'
import { avisar } from '@/ui/avisos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'

interface CapturaSinInternetProps extends Escritura {
  readonly onCerrar: () => void
  readonly onConfirm: (cliente: ClienteDomicilio) => void
}

/** Takes down who gets this order, and where. The backend notes him among the customers once it hears of it. */
export function CapturaSinInternet({ onCerrar, onConfirm, ...escritura }: CapturaSinInternetProps) {
  function usar(): void {
    // Null when name or address is blank after trimming: a name of two spaces ends in the error,
    // and the form stays open with its texts. A missing phone does not stop the order.
    const cliente = domicilioEscrito(escritura.escrito)
    if (cliente) onConfirm(cliente)
    else avisar.error('Faltan datos', { descripcion: 'Escribe al menos el nombre y la dirección.' })
  }

  // The phone is taken as typed, letters included, because `domicilioEscrito` can fall back on the
  // raw text.
  return (
    <DialogoFormulario
      titulo="Domicilio sin internet"
      descripcion="Sin internet no se pueden buscar clientes guardados. Captura los datos para este pedido."
      accion="Usar estos datos"
      onEnviar={usar}
      onCerrar={onCerrar}
    >
      <CampoEscrito
        {...escritura}
        campo="telefono"
        etiqueta="Teléfono"
        placeholder={`${largoTelefono()} dígitos`}
        telefono
        autoFocus
      />
      <CampoEscrito {...escritura} campo="nombre" etiqueta="Nombre *" />
      <CampoEscrito {...escritura} campo="direccion" etiqueta="Dirección *" largo />
      <CampoEscrito {...escritura} campo="calles" etiqueta="Entre calles" />
      <CampoEscrito {...escritura} campo="referencias" etiqueta="Referencias" />
    </DialogoFormulario>
  )
}
