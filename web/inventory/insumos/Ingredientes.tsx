/*
 * Lists a branch's ingredients with a search, and lets them be created, edited and deleted. The
 * rows belong to the parent: nothing is changed locally after a write, onCambio tells the parent
 * instead, and new rows come back through the props. The search narrows the rows before they reach
 * TablaIngredientes, whose buttons call back here to open the dialog or to delete.
 */
import { Package, Plus, SearchX } from 'lucide-react'
import { useState } from 'react'
import { EN_USO } from '@/core/backend/codigosDeRechazo.ts'
import { borrarFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { coincideBusqueda } from '@/core/marco/buscador/coincideBusqueda.ts'
import { DialogoIngrediente } from '@/inventory/insumos/DialogoIngrediente.tsx'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { TablaIngredientes } from '@/inventory/insumos/TablaIngredientes.tsx'
import type { Proveedor } from '@/inventory/proveedores/Proveedor.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface IngredientesProps {
  /**
   * Undefined means not read yet and leads to the table's skeleton; an empty list leads to the
   * invitation to add the first ingredient.
   */
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
  /**
   * While undefined, the dialog opens all the same, with no suppliers to choose from.
   */
  readonly proveedores: readonly Proveedor[] | undefined
  readonly branchId: string | null
  readonly onCambio: () => void
}

export function Ingredientes({ ingredientes, proveedores, branchId, onCambio }: IngredientesProps) {
  // Null is closed, 'nuevo' opens an empty form, and a row opens that row for editing. The row is
  // kept as it was when clicked, even if the list is read again meanwhile.
  const [abierto, setAbierto] = useState<IngredienteSucursal | 'nuevo' | null>(null)
  const [busqueda, setBusqueda] = useState('')
  // Stays undefined while the ingredients are read, so that the table can tell loading from a
  // search without hits.
  const hallados = ingredientes?.filter(({ name }) => coincideBusqueda(name, busqueda))

  async function eliminar({ id, name }: IngredienteSucursal): Promise<void> {
    const seguro = await confirmar({
      titulo: '¿Estás seguro de eliminar este ingrediente?',
      texto: name,
      accion: 'Eliminar',
      destructiva: true,
    })
    // Nothing is sent until the question has been answered with yes.
    if (!seguro) return
    const error = await borrarFila('ingredients', id)
    if (error) {
      // For EN_USO the title already names the likely cause, so a description is added only for
      // other errors.
      const descripcion = error.code === EN_USO ? undefined : mensajeDeError(error)
      return avisar.error('Error al eliminar ingrediente. Puede estar en uso.', { descripcion })
    }
    avisar.exito('Ingrediente eliminado')
    // Reached only after a successful deletion; until the parent hands down a new list, the row
    // stays visible.
    onCambio()
  }

  return (
    <>
      {ingredientes?.length === 0 ? (
        <EstadoVacio
          icono={Package}
          titulo="Aún no hay ingredientes"
          texto="Agrega lo que compras: con su costo y su stock, las recetas calculan márgenes y cada venta descuenta."
        >
          <Button onClick={() => setAbierto('nuevo')}>
            <Plus aria-hidden />
            Nuevo Ingrediente Base
          </Button>
        </EstadoVacio>
      ) : (
        <>
          <div className="mb-3 flex justify-end gap-2 sm:mb-4">
            <EntradaBusqueda
              aria-label="Buscar ingredientes"
              placeholder="Buscar ingrediente…"
              valor={busqueda}
              onCambio={setBusqueda}
              className="mr-auto w-72 max-sm:min-w-0 max-sm:flex-1"
            />
            <Button onClick={() => setAbierto('nuevo')}>
              <Plus aria-hidden />
              <span>
                Nuevo<span className="max-sm:sr-only"> Ingrediente Base</span>
              </span>
            </Button>
          </div>
          {busqueda && hallados?.length === 0 ? (
            <EstadoVacio icono={SearchX} titulo="Ningún ingrediente coincide con esta búsqueda." />
          ) : (
            <TablaIngredientes
              ingredientes={hallados}
              busqueda={busqueda}
              onEditar={setAbierto}
              onEliminar={eliminar}
            />
          )}
        </>
      )}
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
