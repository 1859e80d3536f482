/*
 * Stores a branch's delivery zone together with its pin. Both are copied into state when the
 * dialog opens, changed by the map editor through callbacks, and written in one go on saving.
 * While a zone is being drawn the editor reports it and the save button is disabled, because the
 * unfinished corners are not in `zona` yet.
 */
import { useState } from 'react'
import { EditorZonaReparto } from '@/admin/sucursales/EditorZonaReparto.tsx'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { poligonoZona } from '@/ordering/entrega/zonaDeReparto.ts'
import { avisar } from '@/ui/avisos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'

interface DialogoZonaRepartoProps {
  readonly sucursal: SucursalGuardada
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

export function DialogoZonaReparto({ sucursal, onGuardado, onCerrar }: DialogoZonaRepartoProps) {
  const { name, lat, lng } = sucursal
  const [zona, setZona] = useState(() => poligonoZona(sucursal.delivery_zone))
  // Compared with null and not by truthiness, since 0 is a valid coordinate. With either one
  // missing there is no pin.
  const [pin, setPin] = useState<Punto | null>(lat !== null && lng !== null ? { lat, lng } : null)
  const [dibujando, setDibujando] = useState(false)

  async function guardarZonaReparto(): Promise<void> {
    // Sends plain points with nothing but the two numbers; no zone is sent as null, which clears a
    // stored one.
    const delivery_zone = zona?.map(({ lat, lng }) => ({ lat, lng })) ?? null
    // A branch that was moved meanwhile stays there, or its staff could not clock in.
    const estrena = pin !== null && (lat === null || lng === null)
    const error = await cambiarFila('branches', sucursal, {
      delivery_zone,
      ...pin,
      // Nobody has said that the staff may clock in there alone.
      ...(estrena && { checar_donde_sea: true }),
    })
    if (error) {
      return avisar.error('Error al guardar la zona de reparto', { descripcion: mensajeDeError(error) })
    }
    // `sucursal` still holds the zone from before the save, which tells a zone just removed from
    // one that was never there.
    if (zona) avisar.exito('Zona de reparto guardada')
    else if (poligonoZona(sucursal.delivery_zone)) avisar.exito('Zona de reparto eliminada')
    else avisar.alerta('La sucursal sigue sin zona: no recibe pedidos a domicilio en línea')
    onGuardado()
  }

  return (
    <DialogoFormulario
      titulo={`Zona de reparto · ${name}`}
      descripcion="Dibuja en el mapa el área donde esta sucursal hace entregas. Las direcciones fuera de la zona no podrán completar un pedido a domicilio."
      accion="Guardar zona"
      ancho="grande"
      soloBoton
      // Saved before "Listo", the branch would be left without a zone and deliver anywhere.
      disabled={dibujando}
      onEnviar={guardarZonaReparto}
      onCerrar={onCerrar}
    >
      <EditorZonaReparto
        direccion={sucursal.address ?? ''}
        value={zona}
        branchLocation={pin}
        onChange={setZona}
        onBranchLocationChange={setPin}
        onDibujando={setDibujando}
      />
    </DialogoFormulario>
  )
}
