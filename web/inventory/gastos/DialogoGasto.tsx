import { useState } from 'react'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { categoriasDelDia } from '@/finance/gastos/categoriasGasto.ts'
import { leerReciboDeGasto } from '@/finance/gastos/leerReciboDeGasto.ts'
import { CamposRegistro } from '@/finance/registros/CamposRegistro.tsx'
import { useSubirComprobante } from '@/finance/registros/comprobantes.ts'
import { registroVacio } from '@/finance/registros/FormaRegistro.ts'
import { avisar } from '@/ui/avisos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'

interface DialogoGastoProps {
  readonly branchId: string
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

/** Something that the branch has paid today. */
export function DialogoGasto({ branchId, onGuardado, onCerrar }: DialogoGastoProps) {
  const [forma, setForma] = useState(registroVacio)
  const agregar = useAltaUnica()
  const subirComprobante = useSubirComprobante('gastos')

  async function guardarGastoEncargado(): Promise<void> {
    const { nombre, monto, fecha, categoria, foto, notas } = forma
    if (!nombre || !esImporte(monto, { deLibros: true }))
      return avisar.error('El nombre y monto son requeridos')
    try {
      const gasto = {
        branch_id: branchId,
        name: nombre,
        amount: leerImporte(monto),
        expense_date: fecha,
        category: categoria ?? null,
        evidence_url: foto && (await subirComprobante(foto)),
        notes: notas || null,
      }
      const error = await agregar('expenses', gasto, gasto, (id) => {
        if (foto && id) void leerReciboDeGasto(id)
      })
      if (error) throw error
      avisar.exito('Gasto registrado')
      onCerrar()
      onGuardado()
    } catch (causa) {
      avisar.error(`Error: ${mensajeDeError(causa)}`)
      // The list is read again: the expense may have been stored although no answer came.
      onGuardado()
    }
  }

  return (
    <DialogoFormulario
      titulo="Registrar Nuevo Gasto"
      accion="Guardar"
      haciendo="Subiendo..."
      onEnviar={guardarGastoEncargado}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <CamposRegistro
        forma={forma}
        onForma={setForma}
        nombre="Nombre del Gasto"
        ejemplo="Ej: Compra de insumos"
        comprobante="Evidencia Fotográfica"
        categorias={categoriasDelDia}
        fechaFija
      />
    </DialogoFormulario>
  )
}
