/*
 * Shows the form for a fixed expense and saves it, either as a change to the given row or as a new
 * row of the current branch. The fields are held as the text that people type, and `guardar`
 * checks and converts them just before writing. The write goes through `useEscritura`, which
 * reports the outcome and has the books read again. The dialog closes only after success, so a
 * refused save leaves what was typed.
 */
import { useState } from 'react'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import type { GastoFijo } from '@/finance/recurrentes/leerRecurrentes.ts'
import { categoriasFijos, frecuenciasFijos } from '@/finance/recurrentes/recurrentes.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoGastoFijoProps {
  /** Null for a new one. */
  readonly gasto: GastoFijo | null
  readonly onCerrar: () => void
}

/**
 * The expense fills the fields on the first render only. To edit another one the dialog has to be
 * mounted anew, as the list does by taking it away on closing.
 */
export function DialogoGastoFijo({ gasto, onCerrar }: DialogoGastoFijoProps) {
  const { currentBranchId } = useBranch()
  const { escribir } = useEscritura()
  // Made once for as long as the dialog is open. A second try after a failed save therefore sends
  // the same id, not a fresh one that would pass for another expense.
  const [id] = useState(() => gasto?.id ?? nuevoUuid())
  const [nombre, setNombre] = useState(gasto?.name ?? '')
  const [monto, setMonto] = useState(gasto ? escribirImporte(gasto.amount) : '')
  const [frecuencia, setFrecuencia] = useState(gasto?.frequency ?? 'monthly')
  const [categoria, setCategoria] = useState(gasto?.category ?? undefined)
  const [servicio, setServicio] = useState(gasto?.service_number ?? '')
  // A missing due day, and also 0, opens as an empty field.
  const [vence, setVence] = useState(gasto?.due_day ? String(gasto.due_day) : '')
  const [notas, setNotas] = useState(gasto?.notes ?? '')

  async function guardar(): Promise<void> {
    // The return only ends the function here; the dialog stays open with its fields as they are.
    if (!nombre.trim() || !esImporte(monto, { deLibros: true }))
      return avisar.error('El nombre y monto son requeridos')
    // An empty field means no due day and is saved as null; without this case `Number('')` would
    // give 0 and be refused below.
    const dia = vence === '' ? null : Number(vence)
    // The field lets through digits only, two at most, so what can arrive here is 0 to 99: "07"
    // becomes 7 and passes, "00" and "45" are refused.
    if (dia !== null && (dia < 1 || dia > 31)) {
      return avisar.error('El día de vencimiento va del 1 al 31')
    }
    // Optional texts left empty are saved as null, and so is a service number of nothing but
    // spaces. `is_active` goes along with changes too, so saving an expense that had ended makes
    // it active again.
    const valores = {
      name: nombre,
      amount: leerImporte(monto),
      frequency: frecuencia,
      category: categoria ?? null,
      due_day: dia,
      notes: notas || null,
      service_number: servicio.trim() || null,
      is_active: true,
    }
    // The branch is given only to a new row; a change leaves out `branch_id`, so it sends no other
    // branch even if the current one has been switched. The old row is passed beside the new
    // values.
    const guardado = await escribir(
      () =>
        gasto
          ? cambiarFila('fixed_expenses', gasto, valores)
          : crearFila('fixed_expenses', id, { ...valores, branch_id: currentBranchId ?? '' }),
      gasto ? 'Gasto actualizado' : 'Gasto registrado',
      'Error al guardar: ',
    )
    // False also comes back when another write is still running, so a second press does not close
    // the dialog before the first has its answer.
    if (guardado) onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={gasto ? 'Editar Gasto Fijo' : 'Nuevo Gasto Fijo'}
      accion="Guardar"
      haciendo="Guardando..."
      onEnviar={guardar}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <Campo etiqueta="Nombre del Gasto" className="col-span-2">
        <Entrada
          autoFocus={!gasto}
          placeholder="Ej: Renta del local"
          value={nombre}
          onChange={({ target }) => setNombre(target.value)}
        />
      </Campo>
      <Campo etiqueta="Monto">
        <EntradaDinero valor={monto} onCambio={setMonto} />
      </Campo>
      <Campo etiqueta="Frecuencia">
        <Selector valor={frecuencia} onCambio={setFrecuencia} opciones={frecuenciasFijos} />
      </Campo>
      <Campo etiqueta="Categoría" className="col-span-2">
        <Selector
          placeholder="Seleccionar categoría"
          valor={categoria}
          onCambio={setCategoria}
          opciones={categoriasFijos}
        />
      </Campo>
      <Campo
        etiqueta="Número de servicio"
        ayuda="El número que capturas al pagar el servicio. Se resalta en el listado para pagar rápido."
        className="col-span-2"
      >
        <Entrada
          inputMode="numeric"
          autoComplete="off"
          placeholder="Ej: número de cuenta/contrato (CFE, agua…)"
          value={servicio}
          onChange={({ target }) => setServicio(target.value)}
        />
      </Campo>
      <Campo etiqueta="Día de Vencimiento (1-31)" className="col-span-2">
        <Entrada
          inputMode="numeric"
          autoComplete="off"
          placeholder="15"
          value={vence}
          onChange={({ target }) => setVence(target.value.replace(/\D/g, '').slice(0, 2))}
        />
      </Campo>
      <Campo etiqueta="Notas" className="col-span-2">
        <Entrada value={notas} onChange={({ target }) => setNotas(target.value)} />
      </Campo>
    </DialogoFormulario>
  )
}
