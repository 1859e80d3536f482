import { useState } from 'react'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { opcionesIngreso } from '@/finance/ingresos/Ingreso.ts'
import { useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { CamposRegistro } from '@/finance/registros/CamposRegistro.tsx'
import { useSubirComprobante } from '@/finance/registros/comprobantes.ts'
import { registroVacio } from '@/finance/registros/FormaRegistro.ts'
import { avisar } from '@/ui/avisos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'

interface DialogoIngresoProps {
  readonly branchId: string
  readonly onGuardado: (fecha: string) => void
  readonly onCerrar: () => void
}

/** Money that came in and is no sale. */
export function DialogoIngreso({ branchId, onGuardado, onCerrar }: DialogoIngresoProps) {
  const [forma, setForma] = useState(registroVacio)
  const agregar = useAltaUnica()
  const librosCambiados = useLibrosCambiados()
  const subirComprobante = useSubirComprobante('ingresos', 'income_')

  async function guardar(): Promise<void> {
    const { nombre, monto, fecha, categoria, foto, notas } = forma
    if (!nombre || !esImporte(monto, { deLibros: true, conSigno: true }))
      return avisar.error('El nombre y monto son requeridos')
    try {
      const ingreso = {
        branch_id: branchId,
        name: nombre,
        amount: leerImporte(monto),
        income_date: fecha,
        category: categoria ?? null,
        evidence_url: foto && (await subirComprobante(foto)),
        notes: notas || null,
      }
      const error = await agregar('additional_income', ingreso, ingreso)
      if (error) {
        // Without an answer it may be in the books: whoever closes the form and does not see it writes it down again.
        librosCambiados()
        return avisar.error(`Error al guardar: ${mensajeDeError(error)}`)
      }
      avisar.exito('Ingreso registrado')
      onGuardado(fecha)
      onCerrar()
    } catch (causa) {
      avisar.error(`Error: ${mensajeDeError(causa)}`)
    }
  }

  return (
    <DialogoFormulario
      titulo="Registrar Nuevo Ingreso"
      accion="Guardar"
      haciendo="Subiendo..."
      onEnviar={guardar}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <CamposRegistro
        forma={forma}
        onForma={setForma}
        nombre="Concepto del Ingreso"
        ejemplo="Ej: Renta de salón"
        comprobante="Comprobante (opcional)"
        categorias={opcionesIngreso}
      />
    </DialogoFormulario>
  )
}
