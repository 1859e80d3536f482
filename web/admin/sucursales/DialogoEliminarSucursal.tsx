/*
 * Deletes a branch once its name has been typed, and reports the outcome. The button stays
 * disabled until the typed text equals the name, apart from spaces at the ends; capitals and
 * accents count. The backend function then decides whether the branch may go, and an error is
 * checked against the table before it is shown, since the branch may already be deleted.
 */
import { useState } from 'react'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { yaNoEsta } from '@/core/backend/filas.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface DialogoEliminarSucursalProps {
  readonly sucursal: SucursalGuardada
  readonly onEliminada: () => void
  readonly onCerrar: () => void
}

const AVISO_MS = 10_000

export function DialogoEliminarSucursal({ sucursal, onEliminada, onCerrar }: DialogoEliminarSucursalProps) {
  const [escrito, setEscrito] = useState('')

  async function eliminarSucursal(): Promise<void> {
    const { error } = await rpcSeguro('eliminar_sucursal', { p_branch: sucursal.id })
    // Refused also because it is gone: the browser sends the same twice when the answer gets lost.
    const queda = error && !(await yaNoEsta('branches', sucursal.id))
    // On a refusal `onEliminada` is not called, and the reason stays up for ten seconds. With no
    // error `queda` is falsy at once and the table is not asked at all.
    if (queda) return avisar.error(mensajeDeError(error), { duracionMs: AVISO_MS })
    avisar.exito(`${sucursal.name} eliminada`)
    onEliminada()
  }

  return (
    <DialogoFormulario
      titulo={`¿Eliminar ${sucursal.name}?`}
      descripcion="Se borran la sucursal y su configuración (horario, cocina, áreas, mesas). Solo se puede si no tiene historial: pedidos, cortes, gastos, nómina, inventario, etc. Si lo tiene, el sistema te lo dirá y conviene desactivarla en su lugar. No se puede deshacer."
      accion="Eliminar sucursal"
      destructiva
      disabled={escrito.trim() !== sucursal.name.trim()}
      onEnviar={eliminarSucursal}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Escribe el nombre de la sucursal para confirmar">
        <Entrada
          autoComplete="off"
          placeholder={sucursal.name}
          value={escrito}
          onChange={({ target }) => setEscrito(target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}
