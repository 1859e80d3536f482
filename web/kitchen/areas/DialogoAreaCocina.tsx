/*
 * Creates or edits a preparation area in a dialog. The form keeps a draft, checks it against the
 * other areas, writes it, and has the caller reload the list whether or not the write succeeded.
 * Only a successful write closes the dialog.
 */
import { useState } from 'react'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { type AreaCocina, type FormaArea, validarArea } from '@/kitchen/areas/AreaCocina.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'

interface DialogoAreaCocinaProps {
  readonly branchId: string
  /** The area to change; null to make a new one. */
  readonly area: AreaCocina | null
  /**
   * The list that the PIN is compared with; the area being edited may be in it.
   */
  readonly areas: readonly AreaCocina[]
  /**
   * Called after every attempted write, also a rejected one, so it must not be taken as proof of
   * success.
   */
  readonly onGuardada: () => void
  readonly onCerrar: () => void
}

const NUEVA: FormaArea = { name: '', pin_code: '', is_active: true }

export function DialogoAreaCocina({ branchId, area, areas, onGuardada, onCerrar }: DialogoAreaCocinaProps) {
  // When editing, the draft starts as the whole area, with its id and printer fields still in it.
  const [forma, setForma] = useState<FormaArea>(area ?? NUEVA)
  // Made once per opened dialog, so a second try after a lost answer sends the same id instead of
  // making another area.
  const [idNueva] = useState(nuevoUuid)
  const { name, pin_code, is_active } = forma

  async function guardarAreaCocina() {
    // The area itself is left out, or its own PIN would count as taken. That goes for a new one
    // too: if the first try was stored without an answer, the reloaded list may already hold it
    // under idNueva.
    const error = validarArea(
      forma,
      areas.filter(({ id }) => id !== (area?.id ?? idNueva)),
    )
    if (error) return avisar.error('Error', { descripcion: error })
    // Picks the three fields this form edits, so that the printer fields in the draft are not
    // written back.
    const valores = { name, pin_code, is_active }
    const rechazo = area
      ? await cambiarFila('work_areas', area, valores)
      : await crearFila('work_areas', idNueva, { ...valores, branch_id: branchId })
    // After a failure too: without an answer it may be there, and whoever closes the form would make it again.
    onGuardada()
    if (rechazo) return avisar.error('Error', { descripcion: mensajeDeError(rechazo) })
    avisar.exito(area ? 'Área actualizada' : 'Área creada')
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={area ? 'Editar Área' : 'Nueva Área de Trabajo'}
      accion="Guardar"
      onEnviar={guardarAreaCocina}
      onCerrar={onCerrar}
      className="gap-5"
    >
      <Campo etiqueta="Nombre del Área">
        <Entrada
          autoFocus
          value={name}
          onChange={(evento) => setForma({ ...forma, name: evento.target.value })}
          placeholder="Ej: Cocina Caliente, Barra, Parrilla"
        />
      </Campo>
      <Campo
        etiqueta="PIN de Acceso"
        ayuda="Este PIN se usará para identificar el área en la pantalla de cocina"
      >
        <Entrada
          value={pin_code}
          onChange={(evento) => setForma({ ...forma, pin_code: evento.target.value })}
          inputMode="numeric"
          maxLength={10}
          autoComplete="off"
          placeholder="Ej: 1234"
        />
      </Campo>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a button, which a label may hold */}
      <label className="flex min-h-11 items-center justify-between gap-4 text-sm font-medium">
        Área activa
        <Interruptor valor={is_active} onCambio={(activa) => setForma({ ...forma, is_active: activa })} />
      </label>
    </DialogoFormulario>
  )
}
