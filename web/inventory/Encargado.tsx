import { ClipboardList, ShoppingCart } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { DiferenciasPorRevisar } from '@/inventory/diferencias/DiferenciasPorRevisar.tsx'
import type { Periodo } from '@/inventory/encargado/periodoEncargado.ts'
import { useVentas } from '@/inventory/encargado/useVentas.ts'
import { VentasEncargado } from '@/inventory/encargado/VentasEncargado.tsx'
import { GastosEncargado } from '@/inventory/gastos/GastosEncargado.tsx'
import { TraspasosPorRecibir } from '@/inventory/traspasos/TraspasosPorRecibir.tsx'
import { Button } from '@/ui/Button.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/** A branch's day, for whoever runs it. */
export default function Encargado() {
  const [tab, setTab] = useTabParam('ventas')
  const [periodo, setPeriodo] = useState<Periodo>('hoy')
  const { currentBranchId: branchId } = useBranch()
  const { datos: pedidos, falla: sinVentas, cargar: cargarVentasEncargado } = useVentas(branchId, periodo)

  return (
    <Layout>
      <PageHeader titulo="Panel de Encargado" icono={ClipboardList}>
        <Button variant="outline" size="sm" asChild className="pointer-coarse:h-11">
          <Link to="/pos/mesas">
            <ShoppingCart aria-hidden className="max-sm:hidden" />
            Ir a Mesas
          </Link>
        </Button>
      </PageHeader>
      <div className="mb-4 empty:hidden">
        <TraspasosPorRecibir />
      </div>
      <Pestanas value={tab} onValueChange={setTab}>
        <ListaPestanas className="grid grid-cols-2">
          <Pestana value="ventas" className="justify-center">
            Ventas
          </Pestana>
          <Pestana value="gastos" className="justify-center">
            Gastos
          </Pestana>
        </ListaPestanas>
        {/* Below the tabs, which must not move away from the finger. */}
        <div className="pt-5 empty:hidden">
          <AvisoDeLectura falla={sinVentas} />
        </div>
        <PanelPestana value="ventas">
          <VentasEncargado
            pedidos={pedidos}
            periodo={periodo}
            onPeriodo={setPeriodo}
            onCambio={() => void cargarVentasEncargado()}
          >
            <DiferenciasPorRevisar branchId={branchId} />
          </VentasEncargado>
        </PanelPestana>
        <PanelPestana value="gastos">
          <GastosEncargado branchId={branchId} />
        </PanelPestana>
      </Pestanas>
    </Layout>
  )
}
