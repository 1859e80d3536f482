/*
 * Gathers the five readings that the inventory screens draw from and hands them out together with
 * a function to repeat each one. Suppliers, conversions and compound recipes are read per company,
 * ingredients and movements per branch as well. A single subscription repeats all five when
 * ingredients or suppliers change.
 */
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroEmpresa } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { leerIngredientesSucursal } from '@/inventory/insumos/leerIngredientesSucursal.ts'
import { leerMovimientosStock } from '@/inventory/movimientos/leerMovimientosStock.ts'
import { leerConversiones } from '@/inventory/preparados/Conversion.ts'
import { leerRecetasCompuestas } from '@/inventory/preparados/RecetaCompuesta.ts'
import { leerProveedores } from '@/inventory/proveedores/Proveedor.ts'

/** The restaurant's ingredients and what the branch has of them, kept as others change them. */
export function useInventario(branchId: string | null) {
  const empresa = idEmpresaActual()
  // While the branch is still loading, a null branchId does not yet mean that there is none, so
  // the two readings that depend on it wait.
  const { loading } = useBranch()
  const {
    datos: proveedores,
    falla: sinProveedores,
    cargar: cargarProveedores,
  } = useLectura({
    clave: ['inventario-proveedores', empresa],
    leer: leerProveedores,
    alFallar: 'Error al cargar proveedores',
  })
  // The key holds the branch beside the company, because the stock differs between branches and
  // one branch's answer must not stand in for another's.
  const {
    datos: ingredientes,
    falla: sinIngredientes,
    cargar: cargarIngredientesSucursal,
  } = useLectura({
    clave: ['inventario-ingredientes', empresa, branchId],
    leer: () => leerIngredientesSucursal(branchId),
    alFallar: 'Error al cargar ingredientes',
    // Without its branch everything would seem to have run out.
    activa: !loading,
  })
  const {
    datos: conversiones,
    falla: sinConversiones,
    cargar: cargarConversiones,
  } = useLectura({
    clave: ['inventario-conversiones', empresa],
    leer: leerConversiones,
    alFallar: 'Error al cargar conversiones',
  })
  const {
    datos: recetas,
    falla: sinRecetas,
    cargar: cargarRecetasCompuestas,
  } = useLectura({
    clave: ['inventario-compuestos', empresa],
    leer: leerRecetasCompuestas,
    alFallar: 'Error al cargar recetas compuestas',
  })
  const {
    datos: movimientos,
    falla: sinMovimientos,
    cargar: cargarMovimientosStock,
  } = useLectura({
    clave: ['inventario-movimientos', empresa, branchId],
    // Without a branch this would read movements with no branch filter, which is why it also waits
    // for loading to end.
    leer: () => leerMovimientosStock(branchId),
    alFallar: 'Error al cargar movimientos',
    activa: !loading,
  })

  // Starts all five at once; the promise settles when they are through, or rejects with the first
  // that does.
  const recargarInventario = () =>
    Promise.all([
      cargarProveedores(),
      cargarIngredientesSucursal(),
      cargarConversiones(),
      cargarRecetasCompuestas(),
      cargarMovimientosStock(),
    ])
  // Stays inactive without a company, as there would be nothing to filter the changes by.
  useRealtimeSubscription(['ingredients', 'suppliers'], recargarInventario, 'inventario-realtime', {
    filtro: filtroEmpresa(empresa),
    activo: empresa !== null,
  })

  // falla takes the first truthy one of the five, so one failed reading is enough to set it, while
  // the data of the others is still handed out.
  return {
    proveedores,
    ingredientes,
    conversiones,
    recetas,
    movimientos,
    falla: sinProveedores || sinIngredientes || sinConversiones || sinRecetas || sinMovimientos,
    cargarProveedores,
    cargarIngredientesSucursal,
    cargarConversiones,
    cargarRecetasCompuestas,
    cargarMovimientosStock,
  }
}
