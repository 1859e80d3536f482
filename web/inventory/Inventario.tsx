import { Package } from 'lucide-react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { BandaStockBajo } from '@/inventory/insumos/BandaStockBajo.tsx'
import { Ingredientes } from '@/inventory/insumos/Ingredientes.tsx'
import { useInventario } from '@/inventory/lectura/useInventario.ts'
import { MovimientosStock } from '@/inventory/movimientos/MovimientosStock.tsx'
import { Conversiones } from '@/inventory/preparados/Conversiones.tsx'
import { RecetasCompuestas } from '@/inventory/preparados/RecetasCompuestas.tsx'
import { Proveedores } from '@/inventory/proveedores/Proveedores.tsx'
import { TraspasosPorRecibir } from '@/inventory/traspasos/TraspasosPorRecibir.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/** What the restaurant buys and makes, and what the branch has of it. */
export default function Inventario() {
  const [tab, setTab] = useTabParam('ingredientes')
  const { currentBranchId: branchId } = useBranch()
  const inventario = useInventario(branchId)
  const { ingredientes, proveedores } = inventario

  return (
    <Layout>
      <PageHeader titulo="Inventario" icono={Package} />
      {/* Beside each other where there is room: what people come for is the list. */}
      <div className="mb-3 flex flex-wrap items-start gap-3 *:flex-1 *:basis-80 empty:hidden sm:mb-5">
        <AvisoDeLectura falla={inventario.falla} />
        <TraspasosPorRecibir />
        <BandaStockBajo ingredientes={ingredientes} />
      </div>
      <Pestanas
        value={tab}
        onValueChange={setTab}
        className="@container min-w-0 max-sm:[&>[role=tabpanel]]:pt-3"
      >
        <ListaPestanas>
          <Pestana value="ingredientes">Ingredientes</Pestana>
          <Pestana value="proveedores">Proveedores</Pestana>
          <Pestana value="conversiones">Conversiones</Pestana>
          <Pestana value="compuestos">Compuestos</Pestana>
          <Pestana value="movimientos">Movimientos</Pestana>
        </ListaPestanas>
        <PanelPestana value="ingredientes">
          <Ingredientes
            ingredientes={ingredientes}
            proveedores={proveedores}
            branchId={branchId}
            onCambio={() => void inventario.cargarIngredientesSucursal()}
          />
        </PanelPestana>
        <PanelPestana value="proveedores">
          <Proveedores proveedores={proveedores} onCambio={() => void inventario.cargarProveedores()} />
        </PanelPestana>
        <PanelPestana value="conversiones">
          <Conversiones
            conversiones={inventario.conversiones}
            ingredientes={ingredientes}
            onCambio={() => {
              void inventario.cargarIngredientesSucursal()
              void inventario.cargarConversiones()
            }}
          />
        </PanelPestana>
        <PanelPestana value="compuestos">
          <RecetasCompuestas
            recetas={inventario.recetas}
            ingredientes={ingredientes}
            branchId={branchId}
            onCambio={() => {
              void inventario.cargarIngredientesSucursal()
              void inventario.cargarRecetasCompuestas()
            }}
            onProducido={() => {
              void inventario.cargarIngredientesSucursal()
              void inventario.cargarRecetasCompuestas()
              void inventario.cargarMovimientosStock()
            }}
          />
        </PanelPestana>
        <PanelPestana value="movimientos">
          <MovimientosStock
            movimientos={inventario.movimientos}
            ingredientes={ingredientes}
            branchId={branchId}
            onCambio={() => {
              void inventario.cargarMovimientosStock()
              return inventario.cargarIngredientesSucursal()
            }}
          />
        </PanelPestana>
      </Pestanas>
    </Layout>
  )
}
