/*
 * Edits one area, or a new one, in a form held as local state. Nothing is written before
 * submitting: the name is checked, guardarConfiguracion stores the values, and onFin follows once
 * that has resolved.
 */
import { useState } from 'react'
import { guardarConfiguracion } from '@/admin/checklists/configuracion/guardarConfiguracion.ts'
import type { Area } from '@/admin/checklists/leerChecklists.ts'
import { RenglonInterruptor } from '@/menu/editor/RenglonInterruptor.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaColor } from '@/ui/EntradaColor.tsx'

interface DialogoAreaProps {
  /** Null makes a new one. */
  readonly area: Area | null
  /**
   * Runs after saving; onCerrar is for closing the dialog without it.
   */
  readonly onFin: () => void
  readonly onCerrar: () => void
}

export function DialogoArea({ area, onFin, onCerrar }: DialogoAreaProps) {
  // The initial values are read on the first render only, so showing another area needs a fresh
  // mount. A missing description becomes '', which keeps the input controlled.
  const [forma, setForma] = useState({
    name: area?.name ?? '',
    description: area?.description ?? '',
    color: area?.color ?? '#3B82F6',
    is_active: area?.is_active ?? true,
  })
  // Merges into the latest state, so two changes in a row do not overwrite each other.
  const cambiar = (cambios: Partial<typeof forma>) => setForma((antes) => ({ ...antes, ...cambios }))

  return (
    <DialogoFormulario
      titulo={area ? 'Editar Área' : 'Nueva Área'}
      accion="Guardar"
      onEnviar={async () => {
        // A name of blanks alone is refused, and the dialog stays open with what was typed.
        if (!forma.name.trim()) return avisar.error('El nombre es requerido')
        // A null `area` is what tells this call that there is no row yet.
        await guardarConfiguracion('checklist_areas', area, forma, 'Área')
        onFin()
      }}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Nombre">
        <Entrada
          autoFocus
          placeholder="Ej: Cocina, Baños, Almacén"
          value={forma.name}
          onChange={({ target }) => cambiar({ name: target.value })}
        />
      </Campo>
      <Campo etiqueta="Descripción">
        <Entrada
          placeholder="Descripción opcional del área"
          value={forma.description}
          onChange={({ target }) => cambiar({ description: target.value })}
        />
      </Campo>
      <Campo etiqueta="Color">
        <EntradaColor
          valor={forma.color}
          onCambio={(color) => cambiar({ color })}
          porOmision="#3B82F6"
          etiqueta="Color del área"
        />
      </Campo>
      <RenglonInterruptor
        etiqueta="Área activa"
        valor={forma.is_active}
        onCambio={(is_active) => cambiar({ is_active })}
      />
    </DialogoFormulario>
  )
}
