/*
 * Creates or edits a category of the manuals from a name and an optional description. The form
 * keeps both in state and writes them as one row. After the write the caller is told in either
 * case, so that it can read the list again, but the form closes on success alone.
 */
import { useState } from 'react'
import type { Categoria } from '@/admin/manuales/Categoria.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

interface DialogoCategoriaProps {
  /** Null opens a new one. */
  readonly categoria: Categoria | null
  /** The new one's place in the list. */
  readonly lugar: number
  /**
   * Called when a write has come back, failed or not, so it must not be taken as a sign of success
   * or as the moment to close the form.
   */
  readonly onGuardada: () => void
  readonly onCerrar: () => void
}

export function DialogoCategoria({ categoria, lugar, onGuardada, onCerrar }: DialogoCategoriaProps) {
  // Fixed when the form opens, so that trying again after a failure sends the same id and not a
  // second category.
  const [id] = useState(() => categoria?.id ?? nuevoUuid())
  const [name, setName] = useState(categoria?.name ?? '')
  const [description, setDescription] = useState(categoria?.description ?? '')

  async function guardarCategoria(): Promise<void> {
    // An empty description is stored as null, so there is one way of having none; null comes back
    // into the field as ''.
    const fila = { name, description: description || null }
    // lugar is used for a new category alone; an edited one keeps its place.
    const error = categoria
      ? await cambiarFila('kb_categories', categoria, fila)
      : await crearFila('kb_categories', id, { ...fila, display_order: lugar })
    // After a failure too: without an answer it may be there, and whoever closes the form would make it again.
    onGuardada()
    // Leaves before onCerrar, so what was typed stays in the form for another try.
    if (error) return avisar.error('Error al guardar la categoría', { descripcion: mensajeDeError(error) })
    avisar.exito(categoria ? 'Categoría actualizada' : 'Categoría creada')
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={categoria ? 'Editar categoría' : 'Nueva categoría'}
      accion="Guardar"
      disabled={!name.trim()}
      onEnviar={guardarCategoria}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Nombre">
        <Entrada
          autoFocus
          autoComplete="off"
          placeholder="Nombre de la categoría"
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      </Campo>
      <Campo etiqueta="Descripción">
        <AreaTexto
          rows={3}
          placeholder="Descripción (opcional)"
          value={description}
          onChange={({ target }) => setDescription(target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
