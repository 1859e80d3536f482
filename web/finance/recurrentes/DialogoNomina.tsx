/*
 * Shows the form for somebody's wages and saves it as a changed or a new payroll row. The people
 * to choose from are read for the current branch, less those who already have a line, while the
 * person of an edited line is added from the line itself. `guardar` checks the fields, converts
 * them and writes through `useEscritura`, which also reports the outcome and has the books read
 * again. The dialog closes only once the write succeeded.
 */
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'
import { personalSucursal } from '@/core/sucursal/personalSucursal.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { useLibro } from '@/finance/libros/useLibro.ts'
import type { Nomina } from '@/finance/recurrentes/leerRecurrentes.ts'
import { diasDeDescanso, frecuenciasNomina } from '@/finance/recurrentes/recurrentes.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'
import { type OpcionDeSelector, Selector } from '@/ui/Selector.tsx'

/** Who works in the branch, or has left it and may still have to be paid, by name. */
async function leerPersonal(branchId: string): Promise<OpcionDeSelector<string>[]> {
  // The two readings do not need each other and run at the same time; if one fails, the whole
  // reading does. Ordering by id after the name settles the place of people with equal names.
  const [perfiles, personal] = await Promise.all([
    traerTodo(() =>
      clienteBackend.from('profiles').select('user_id, full_name').order('full_name').order('id'),
    ),
    personalSucursal(branchId, true),
  ])
  // Where `personalSucursal` gives no set, nobody is filtered out and all the profiles are
  // offered. Somebody without a name can still be chosen, as "Sin nombre".
  return perfiles
    .filter(({ user_id }) => !personal || personal.has(user_id))
    .map(({ user_id, full_name }) => ({ valor: user_id, etiqueta: full_name || 'Sin nombre' }))
}

interface DialogoNominaProps {
  /** Null for a new one. */
  readonly nomina: Nomina | null
  /** Who has a line already. */
  readonly conNomina: readonly string[]
  readonly onCerrar: () => void
}

/**
 * The fields take their first values from `nomina` once, so another line needs a newly mounted
 * dialog.
 */
export function DialogoNomina({ nomina, conNomina, onCerrar }: DialogoNominaProps) {
  const { currentBranchId } = useBranch()
  // Until the people have been read the list is empty, and an edited line offers just its own
  // person. The key lies under the books of the branch, so a write in them has the people read
  // again as well.
  const { datos: personal = [] } = useLibro({ clave: ['personal'], leer: leerPersonal })
  const { escribir } = useEscritura()
  // Stays the same while the dialog is open, so that trying again after a failed save does not
  // send the wages under a second id.
  const [id] = useState(() => nomina?.id ?? nuevoUuid())
  const [persona, setPersona] = useState(nomina?.user_id)
  const [salario, setSalario] = useState(nomina ? escribirImporte(nomina.salary) : '')
  const [frecuencia, setFrecuencia] = useState(nomina?.payment_frequency ?? 'weekly')
  // Kept as any string, because that is what the selector is given to work with; null from the row
  // becomes undefined, which stands for no choice.
  const [descanso, setDescanso] = useState<string | undefined>(nomina?.rest_day ?? undefined)
  const [notas, setNotas] = useState(nomina?.notes ?? '')

  // The line of somebody who no longer works here still says whose it is.
  const suya = nomina && { valor: nomina.user_id, etiqueta: nomina.nombre }
  // Keeps a person from getting a second line. When editing, `conNomina` has to include the line's
  // own person too: `suya` puts them at the top of the options, and otherwise they could be listed
  // twice.
  const libres = personal.filter(({ valor }) => !conNomina.includes(valor))

  async function guardar(): Promise<void> {
    // One message covers both, a missing person and an amount that cannot be read, and nothing is
    // sent.
    if (!persona || !esImporte(salario, { deLibros: true })) {
      return avisar.error('Selecciona un colaborador y define el salario')
    }
    // The cast on the rest day checks nothing at run time; it relies on the selector offering only
    // values from `diasDeDescanso`. An edited line is saved as active, whatever it was before.
    const valores = {
      user_id: persona,
      salary: leerImporte(salario),
      payment_frequency: frecuencia,
      rest_day: (descanso ?? null) as Nomina['rest_day'],
      notes: notas || null,
      is_active: true,
    }
    // `cambiarFila` gets the row as it was opened along with the new values. Only a new row is
    // given the branch, so changing wages does not move them to another one.
    const guardada = await escribir(
      () =>
        nomina
          ? cambiarFila('payroll', nomina, valores)
          : crearFila('payroll', id, { ...valores, branch_id: currentBranchId ?? '' }),
      nomina ? 'Nómina actualizada' : 'Nómina registrada',
      'Error al guardar: ',
    )
    // After a refusal the dialog stays, with the salary and notes still in it, and the same button
    // tries again.
    if (guardada) onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={nomina ? 'Editar Nómina' : 'Nueva Nómina'}
      accion="Guardar"
      haciendo="Guardando..."
      onEnviar={guardar}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <Campo etiqueta="Colaborador" className="col-span-2">
        <SelectorBuscable
          placeholder="Seleccionar colaborador"
          valor={persona}
          onCambio={setPersona}
          opciones={suya ? [suya, ...libres] : libres}
        />
      </Campo>
      <Campo etiqueta="Salario">
        <EntradaDinero valor={salario} onCambio={setSalario} />
      </Campo>
      <Campo etiqueta="Frecuencia de Pago">
        <Selector valor={frecuencia} onCambio={setFrecuencia} opciones={frecuenciasNomina} />
      </Campo>
      <Campo etiqueta="Día de Descanso" className="col-span-2">
        <Selector
          placeholder="Seleccionar día"
          valor={descanso}
          onCambio={setDescanso}
          opciones={diasDeDescanso}
        />
      </Campo>
      <Campo etiqueta="Notas" className="col-span-2">
        <Entrada
          placeholder="Notas adicionales..."
          value={notas}
          onChange={({ target }) => setNotas(target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
