/*
 * Edits a supplier, or creates one when it is given null. All fields live as strings in one state,
 * to which campo ties each input, and guardarProveedor turns that state into a row for the
 * suppliers table. Once the name is accepted, onGuardado is called whatever the outcome, while a
 * failure leaves the form open.
 */
import { useState } from 'react'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { Proveedor } from '@/inventory/proveedores/Proveedor.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

interface DialogoProveedorProps {
  /** Null makes a new one. */
  readonly proveedor: Proveedor | null
  /**
   * Also called after a failed save, so it means that the list should be read again and not that
   * the supplier was stored.
   */
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

export function DialogoProveedor({ proveedor, onGuardado, onCerrar }: DialogoProveedorProps) {
  // Null columns become empty strings, since the inputs need a string value; guardarProveedor
  // turns them back. The supplier is read at mount, so a later change of the prop does not
  // overwrite what is being typed.
  const [forma, setForma] = useState({
    name: proveedor?.name ?? '',
    contact_name: proveedor?.contact_name ?? '',
    contact_phone: proveedor?.contact_phone ?? '',
    email: proveedor?.email ?? '',
    address: proveedor?.address ?? '',
    notes: proveedor?.notes ?? '',
  })
  // Drawn once per mounted dialog. A second try after a lost answer carries the same id, so it
  // cannot add the supplier again under another one.
  const [idNuevo] = useState(nuevoUuid)
  const campo = (nombre: keyof typeof forma) => ({
    value: forma[nombre],
    onChange: ({ target }: { target: { value: string } }) => setForma({ ...forma, [nombre]: target.value }),
  })

  async function guardarProveedor(): Promise<void> {
    // The trimmed name serves for the check alone: a name of spaces is refused, and an accepted
    // one is sent as typed.
    if (!forma.name.trim()) return avisar.error('El nombre del proveedor es requerido')
    const fila = {
      name: forma.name,
      contact_name: forma.contact_name || null,
      contact_phone: forma.contact_phone || null,
      email: forma.email || null,
      address: forma.address || null,
      notes: forma.notes || null,
    }
    // Both calls hand back the error as a value, so the lines after them run on failure too.
    const error = proveedor
      ? await cambiarFila('suppliers', proveedor, fila)
      : await crearFila('suppliers', idNuevo, fila)
    // After a failure too: without an answer it may be there, and whoever closes the form would make it again.
    onGuardado()
    if (error) {
      return avisar.error(`Error al ${proveedor ? 'actualizar' : 'crear'} proveedor`, {
        descripcion: mensajeDeError(error),
      })
    }
    avisar.exito(proveedor ? 'Proveedor actualizado' : 'Proveedor creado')
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={proveedor ? 'Editar Proveedor' : 'Nuevo Proveedor'}
      accion="Guardar"
      onEnviar={guardarProveedor}
      onCerrar={onCerrar}
      className="sm:grid-cols-2"
    >
      <Campo etiqueta="Nombre *">
        <Entrada autoFocus={!proveedor} {...campo('name')} />
      </Campo>
      <Campo etiqueta="Contacto">
        <Entrada {...campo('contact_name')} />
      </Campo>
      <Campo etiqueta="Teléfono">
        <Entrada type="tel" {...campo('contact_phone')} />
      </Campo>
      <Campo etiqueta="Email">
        <Entrada type="email" {...campo('email')} />
      </Campo>
      <Campo etiqueta="Dirección" className="sm:col-span-2">
        <AreaTexto {...campo('address')} className="min-h-18" />
      </Campo>
      <Campo etiqueta="Notas" className="sm:col-span-2">
        <AreaTexto {...campo('notes')} className="min-h-18" />
      </Campo>
    </DialogoFormulario>
  )
}
