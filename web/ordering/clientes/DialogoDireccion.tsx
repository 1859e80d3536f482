/*
 * Takes a new address for a customer and saves it. The fields live in local state until guardar
 * trims them, writes the row and hands the same address to the owner through onAgregada, which
 * spares reading it back. A failure keeps the dialog and its text.
 */
import { useState } from 'react'
import { crearDireccion } from '@/core/clientes/altaDeClientes.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { Direccion } from '@/ordering/clientes/Cliente.ts'
import { EtiquetaObligatoria } from '@/ordering/clientes/EtiquetaObligatoria.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

interface DialogoDireccionProps {
  readonly cliente: string
  /** The customer has no other: this one is where orders go. */
  readonly primera: boolean
  readonly onAgregada: (direccion: Direccion) => void
  readonly onCerrar: () => void
}

export function DialogoDireccion({ cliente, primera, onAgregada, onCerrar }: DialogoDireccionProps) {
  // The function is passed, not called, so React runs it once per mount. Every retry from the same
  // dialog therefore carries the same id and stands for the same address.
  const [id] = useState(nuevoUuid)
  const [direccion, setDireccion] = useState('')
  const [calles, setCalles] = useState('')
  const [notas, setNotas] = useState('')

  async function guardar(): Promise<void> {
    // Optional fields that are blank after trimming become null, not empty text. The main one
    // cannot be blank, because the button is disabled until it has something.
    const nueva = {
      id,
      address: direccion.trim(),
      cross_streets: calles.trim() || null,
      notes: notas.trim() || null,
      is_default: primera,
    }
    try {
      // The owner of the address is added only for the write, as the Direccion given to onAgregada
      // has no such field.
      await crearDireccion({ ...nueva, customer_id: cliente })
    } catch {
      // Returning here skips onAgregada and onCerrar, so nothing unsaved appears in the list and
      // the user can press again.
      return avisar.error('Error', { descripcion: 'No se pudo agregar la dirección' })
    }
    avisar.exito('Dirección agregada')
    onAgregada(nueva)
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="Nueva Dirección"
      accion="Guardar"
      disabled={!direccion.trim()}
      onEnviar={guardar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta={<EtiquetaObligatoria>Dirección</EtiquetaObligatoria>}>
        <AreaTexto
          autoFocus
          rows={2}
          value={direccion}
          placeholder="Calle, número, colonia..."
          onChange={({ target }) => setDireccion(target.value)}
          className="min-h-18"
        />
      </Campo>
      <Campo etiqueta="Entre calles (opcional)">
        <Entrada
          value={calles}
          placeholder="Ej: Entre Av. Principal y Calle 5"
          onChange={({ target }) => setCalles(target.value)}
        />
      </Campo>
      <Campo etiqueta="Notas de entrega (opcional)">
        <AreaTexto
          rows={2}
          value={notas}
          placeholder="Portón negro, timbre no funciona..."
          onChange={({ target }) => setNotas(target.value)}
          className="min-h-18"
        />
      </Campo>
    </DialogoFormulario>
  )
}
