import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaYHoraEnZona, momentoDeFechaYHora } from '@/core/fechas/enZona.ts'
import type { Turno } from '@/reports/asistencia/horasTrabajadas.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'

interface DialogoTurnoProps {
  readonly turno: Turno
  readonly nombre: string
  readonly onCorregido: () => void
  readonly onCerrar: () => void
}

/** Corrects the hours of a shift: an exit that was forgotten, an entry that was clocked late. */
export function DialogoTurno({ turno, nombre, onCorregido, onCerrar }: DialogoTurnoProps) {
  const [entrada, setEntrada] = useState(fechaYHoraEnZona(turno.clock_in))
  const [salida, setSalida] = useState(turno.clock_out ? fechaYHoraEnZona(turno.clock_out) : '')

  async function corregir(): Promise<void> {
    const p_clock_in = momentoDeFechaYHora(entrada)
    if (!p_clock_in) return avisar.error('Escribe la hora de entrada')
    // What nobody has touched stays as it is by now.
    const mismaEntrada = entrada === fechaYHoraEnZona(turno.clock_in)
    const mismaSalida = salida === (turno.clock_out ? fechaYHoraEnZona(turno.clock_out) : '')
    const { error } = await rpcSeguro('corregir_turno', {
      p_turno: turno.id,
      // The schema's types know no null for an argument that has to be given.
      p_clock_in: (mismaEntrada ? null : p_clock_in) as string,
      p_clock_out: (mismaSalida ? null : momentoDeFechaYHora(salida)) as string,
      p_misma_salida: mismaSalida,
    })
    if (error) return avisar.error('No se corrigió', { descripcion: mensajeDeError(error) })
    avisar.exito('Horas corregidas')
    onCerrar()
    onCorregido()
  }

  return (
    <DialogoFormulario
      titulo={`Horas de ${nombre}`}
      descripcion="Quedan marcadas como corregidas."
      accion="Guardar"
      ancho="chico"
      onEnviar={corregir}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Entrada">
        <EntradaFecha conHora valor={entrada} onCambio={setEntrada} />
      </Campo>
      <Campo etiqueta="Salida">
        <EntradaFecha conHora valor={salida} onCambio={setSalida} />
      </Campo>
    </DialogoFormulario>
  )
}
