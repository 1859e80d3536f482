/*
 * Lets a customer add a saved address or change one, in a dialog. The whole form is one state
 * object that `formularioDe` fills and `cambiar` updates. Typing an address drops its coordinates,
 * picking an offered place merges what that place carries, and the map with the pin shows only
 * while both coordinates are known. Saving sends the object to the API, closes the dialog and then
 * lets the owner refresh.
 */
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { type DireccionFormulario, formularioDe } from '@/ordering/direcciones/DireccionFormulario.ts'
import { MapaPinDireccion } from '@/ordering/direcciones/MapaPinDireccion.tsx'
import { AddressAutocomplete } from '@/ordering/entrega/AddressAutocomplete.tsx'
import type { DireccionGuardada } from '@/site/cliente/Cliente.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface DialogoMiDireccionProps {
  /** The address to change; a new one without it. */
  readonly guardada?: DireccionGuardada
  /**
   * Called once the dialog has been told to close, as the last step of saving.
   */
  readonly onGuardada: () => Promise<void>
  readonly onCerrar: () => void
}

export function DialogoMiDireccion({ guardada, onGuardada, onCerrar }: DialogoMiDireccionProps) {
  // The initializer runs on the first render only, so another `guardada` does not reach a dialog
  // that is already mounted.
  const [direccion, setDireccion] = useState(() => formularioDe(guardada))
  const { address, cross_streets, notes, is_default, latitude, longitude } = direccion
  // Merges into the latest state, so two changes made in the same event both stay.
  const cambiar = (cambios: Partial<DireccionFormulario>) =>
    setDireccion((antes) => ({ ...antes, ...cambios }))

  async function guardar(): Promise<void> {
    // Text of blanks alone counts as empty: nothing is sent and the dialog stays open.
    if (!address.trim()) return avisar.error('Escribe la dirección')
    try {
      await llamarApiCliente(
        'address',
        guardada
          ? { method: 'PATCH', params: { id: guardada.id }, body: direccion }
          : { method: 'POST', body: direccion },
      )
    } catch (causa) {
      // Returning here skips `onCerrar`, so what was typed stays in the dialog for another try.
      return avisar.error(mensajeDeError(causa, 'Error al guardar'))
    }
    avisar.exito('Dirección guardada')
    onCerrar()
    await onGuardada()
  }

  return (
    <DialogoFormulario
      titulo={guardada ? 'Editar dirección' : 'Nueva dirección'}
      accion="Guardar"
      onEnviar={guardar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Dirección *">
        <AddressAutocomplete
          value={address}
          // The place belonged to the former text.
          onChange={(texto) => cambiar({ address: texto, latitude: null, longitude: null })}
          onSelect={cambiar}
          placeholder="Calle, número, colonia…"
          inputProps={{ 'aria-label': undefined, autoComplete: 'street-address' }}
        />
      </Campo>
      {latitude !== null && longitude !== null && (
        <MapaPinDireccion
          lat={latitude}
          lng={longitude}
          onMove={(lat, lng) => cambiar({ latitude: lat, longitude: lng })}
          className="h-56"
        />
      )}
      <Campo etiqueta="Entre calles">
        <Entrada value={cross_streets} onChange={({ target }) => cambiar({ cross_streets: target.value })} />
      </Campo>
      <Campo etiqueta="Referencias">
        <Entrada
          placeholder="Casa azul, portón negro…"
          value={notes}
          onChange={({ target }) => cambiar({ notes: target.value })}
        />
      </Campo>
      <Casilla valor={is_default} onCambio={(marcada) => cambiar({ is_default: marcada })}>
        Usar como predeterminada
      </Casilla>
    </DialogoFormulario>
  )
}
