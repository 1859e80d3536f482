import { Plus } from 'lucide-react'
import { useState } from 'react'
import { borrarFila } from '@/core/backend/filas.ts'
import { DialogoIngrediente } from '@/inventory/insumos/DialogoIngrediente.tsx'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { TablaIngredientes } from '@/inventory/insumos/TablaIngredientes.tsx'
import type { Proveedor } from '@/inventory/proveedores/Proveedor.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

interface IngredientesProps {
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
  readonly proveedores: readonly Proveedor[] | undefined
  readonly branchId: string | null
  readonly onCambio: () => void
}

export function Ingredientes({ ingredientes, proveedores, branchId, onCambio }: IngredientesProps) {
  const [abierto, setAbierto] = useState<IngredienteSucursal | 'nuevo' | null>(null)

  async function eliminar({ id }: IngredienteSucursal): Promise<void> {
    const seguro = await confirmar({
      titulo: '¿Estás seguro de eliminar este ingrediente?',
      accion: 'Eliminar',
      destructiva: true,
    })
    if (!seguro) return
    if (await borrarFila('ingredients', id)) {
      return avisar.error('Error al eliminar ingrediente. Puede estar en uso.')
    }
    avisar.exito('Ingrediente eliminado')
    onCambio()
  }

  return (
    <>
      <div className="mb-4 flex justify-end">
        <Button onClick={() => setAbierto('nuevo')} className="max-sm:w-full">
          <Plus aria-hidden />
          Nuevo Ingrediente Base
        </Button>
      </div>
      <TablaIngredientes ingredientes={ingredientes} onEditar={setAbierto} onEliminar={eliminar} />
      {abierto && (
        <DialogoIngrediente
          ingrediente={abierto === 'nuevo' ? null : abierto}
          proveedores={proveedores ?? []}
          branchId={branchId}
          onGuardado={onCambio}
          onCerrar={() => setAbierto(null)}
        />
      )}
    </>
  )
}
