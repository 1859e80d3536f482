/*
 * Shows a form for a table's number and capacity and stores the result, as a new row or as a
 * change to an existing one. What is typed stays text in state until it is sent; then
 * `datosDeMesa` turns it, together with the branch's tables, into the fields to store or into an
 * error. A refusal, whether found here or by the backend, is shown as a notice and ends the
 * attempt before the callbacks run.
 */
import { useState } from 'react'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { datosDeMesa, MESA_REPETIDA } from '@/service/mesas/datosDeMesa.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

/** A new table's place, or the table that is edited. */
type MesaEnForma =
  | {
      readonly tipo: 'nueva'
      readonly branchId: string
      /**
       * Left out, it spreads as nothing into the new row, which is then sent without an area or a
       * position.
       */
      readonly lugar?: Pick<Mesa, 'floor_plan_area_id' | 'position_x' | 'position_y'>
    }
  | { readonly tipo: 'existente'; readonly mesa: Mesa }

interface DialogoMesaProps {
  readonly titulo: string
  readonly forma: MesaEnForma
  /** The branch's tables, whose numbers are taken. */
  readonly mesas: readonly Mesa[]
  /** What to say once it is stored. */
  readonly exito: string
  readonly onGuardada?: () => void
  readonly onCerrar: () => void
}

/** Adds a table or changes its number and capacity. */
export function DialogoMesa({ titulo, forma, mesas, exito, onGuardada, onCerrar }: DialogoMesaProps) {
  const mesa = forma.tipo === 'existente' ? forma.mesa : undefined
  // The table is read for the first render alone: if `forma` changes while the dialog is mounted,
  // the fields keep what they hold.
  const [numero, setNumero] = useState(mesa ? String(mesa.table_number) : '')
  const [capacidad, setCapacidad] = useState(String(mesa?.capacity ?? 4))
  // Kept in state so that another attempt from the same dialog sends the same id. After a lost
  // answer, a fresh id would name a second table instead of the one that may be stored.
  const [idNueva] = useState(nuevoUuid)

  async function guardar(): Promise<void> {
    // The new table may be stored already, with only the answer lost: its own number is not taken.
    const datos = datosDeMesa({ numero, capacidad }, mesas, mesa ?? { id: idNueva })
    if ('error' in datos) {
      avisar.error('Error', { descripcion: datos.error })
      return
    }
    const error =
      forma.tipo === 'existente'
        ? await cambiarFila('restaurant_tables', forma.mesa, datos)
        : await crearFila('restaurant_tables', idNueva, {
            ...datos,
            ...forma.lugar,
            status: 'libre',
            branch_id: forma.branchId,
          })
    if (error) {
      // Another terminal has just taken the number.
      avisar.error('Error', { descripcion: error.code === REPETIDA ? MESA_REPETIDA : mensajeDeError(error) })
      return
    }
    avisar.exito(exito)
    // Both callbacks run after the row is stored, the caller hearing of the change before the
    // dialog closes.
    onGuardada?.()
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={titulo}
      ancho="chico"
      accion={mesa ? 'Guardar' : 'Agregar'}
      onEnviar={guardar}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Número de Mesa">
        <Entrada
          type="number"
          min={1}
          autoFocus
          placeholder="Ej: 15"
          value={numero}
          onChange={(evento) => setNumero(evento.target.value)}
        />
      </Campo>
      <Campo etiqueta="Capacidad (personas)">
        <Entrada
          type="number"
          min={1}
          placeholder="4"
          value={capacidad}
          onChange={(evento) => setCapacidad(evento.target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
