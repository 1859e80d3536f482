/*
 * Edits the name, colour and shape of an area, or creates a new one with them. The choices live in
 * local state until the form is sent, then go to the backend as a change of the existing row or as
 * a new row. The parent is told to read again after each attempt, and the dialog closes itself
 * only after a success. Closing it by hand gives the unsaved choices back to the parent.
 */
import { useState } from 'react'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { type AspectoZona, COLORES_AREA, FORMAS, type Zona } from '@/service/croquis/Zona.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Each new area begins at this same place and size, so two created in a row lie on top of each
 * other until one is moved.
 */
const LUGAR_NUEVA = { position_x: 50, position_y: 50, width: 200, height: 150 }

interface DialogoAreaProps {
  /** The area to edit, or what is known of a new one. */
  readonly area: Zona | (AspectoZona & Pick<Zona, 'branch_id' | 'display_order'>)
  readonly onGuardada: () => void
  /** Gets what was chosen and not stored, so that the dialog can open with it again. */
  readonly onCerrar: (pendiente: AspectoZona | null) => void
}

/** Adds an area to the floor plan or changes how it looks. */
export function DialogoArea({ area, onGuardada, onCerrar }: DialogoAreaProps) {
  // An `id` is what tells a stored area from a new one; the title, the button and the way of
  // saving follow from it.
  const existente = 'id' in area ? area : null
  // Copied once when the dialog mounts, so a new reading of the plan does not overwrite what is
  // being typed. Only these three fields are taken: an edit then sends no position or size.
  const [aspecto, setAspecto] = useState<AspectoZona>({
    name: area.name,
    color: area.color,
    shape: area.shape,
  })
  const { name, color, shape } = aspecto
  const elegir = (cambio: Partial<AspectoZona>) => setAspecto({ ...aspecto, ...cambio })
  // Drawn once for as long as the dialog is open. After a failure the form can be sent again with
  // the same id, so the repetition names the same area and not a second one.
  const [idNueva] = useState(nuevoUuid)

  async function guardarAreaCroquis(): Promise<void> {
    // Spaces alone do not count as a name. It stops before anything is sent, and the dialog stays
    // open.
    if (!name.trim()) {
      avisar.error('Error', { descripcion: 'El nombre es requerido' })
      return
    }
    // The order of the spreads decides: `aspecto` comes last, so what was chosen in the form wins
    // over the name, colour and shape that `area` brought along.
    const error = existente
      ? await cambiarFila('floor_plan_areas', existente, aspecto)
      : await crearFila('floor_plan_areas', idNueva, { ...area, ...LUGAR_NUEVA, ...aspecto })
    // After a failure too: without an answer it may be there, and whoever closes the form would make it again.
    onGuardada()
    // Leaves without closing, so that the choices stay in the form for another try.
    if (error) {
      avisar.error('Error', { descripcion: mensajeDeError(error) })
      return
    }
    // Null says that nothing is pending. Passing `aspecto` here would make the next new area begin
    // with the choices of this one.
    avisar.exito(existente ? 'Área actualizada' : 'Área creada')
    onCerrar(null)
  }

  return (
    <DialogoFormulario
      titulo={existente ? 'Editar Área' : 'Nueva Área'}
      ancho="chico"
      accion={existente ? 'Guardar' : 'Crear Área'}
      escrito={existente ? undefined : false}
      onEnviar={guardarAreaCroquis}
      onCerrar={() => onCerrar(aspecto)}
      className="gap-5"
    >
      <Campo etiqueta="Nombre del área">
        <Entrada
          autoFocus
          autoComplete="off"
          placeholder="Ej: Terraza, Salón Principal..."
          value={name}
          onChange={(evento) => elegir({ name: evento.target.value })}
        />
      </Campo>
      <fieldset>
        <legend className="mb-2 text-sm font-medium">Color</legend>
        <div className="grid grid-cols-5 justify-items-center gap-2">
          {COLORES_AREA.map((opcion, lugar) => (
            <button
              key={opcion}
              type="button"
              aria-label={`Color ${lugar + 1}`}
              aria-pressed={opcion === color}
              onClick={() => elegir({ color: opcion })}
              className="grid size-11 place-items-center rounded-full"
            >
              <span
                className={unirClases(
                  'size-8 rounded-full transition-transform',
                  opcion === color && 'scale-115 outline-2 outline-offset-2 outline-foreground',
                )}
                style={{ backgroundColor: opcion }}
              />
            </button>
          ))}
        </div>
      </fieldset>
      <div className="grid gap-2">
        <span className="text-sm font-medium">Forma</span>
        <Segmentos
          aria-label="Forma"
          valor={shape}
          onCambio={(elegida) => elegir({ shape: elegida })}
          opciones={FORMAS}
        />
      </div>
    </DialogoFormulario>
  )
}
