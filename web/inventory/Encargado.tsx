import { ClipboardList, ShoppingCart } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { type Periodo, rangoDe } from '@/inventory/encargado/CuentaEncargado.ts'
import { leerVentas } from '@/inventory/encargado/leerVentas.ts'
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
  // Until the first order of the day, a panel left open overnight would show yesterday's sales as today's.
  const hoy = useAhora(60_000, () => rangoDe('hoy').desde.getTime())
  const {
    datos: pedidos,
    falla: sinVentas,
    cargar: cargarVentasEncargado,
  } = useLectura({
    clave: ['encargado-ventas', branchId, periodo, hoy],
    leer: () => leerVentas(branchId ?? '', periodo),
    alFallar: 'No se pudieron leer las ventas',
    activa: branchId !== null,
  })
  useRealtimeSubscription(['orders', 'order_items'], cargarVentasEncargado, 'encargado-realtime', {
    filtro: filtroSucursal(branchId),
    activo: branchId !== null,
    // On a busy evening something changes every second, and the week holds thousands of orders.
    esperaMs: periodo === 'hoy' ? 500 : 3000,
  })

  return (
    <Layout>
      <PageHeader titulo="Panel de Encargado" icono={ClipboardList}>
        <Button variant="outline" size="sm" asChild className="pointer-coarse:h-11">
          <Link to="/pos/mesas">
            <ShoppingCart aria-hidden />
            Ir a Mesas
          </Link>
        </Button>
      </PageHeader>
      <div className="grid grid-cols-1 gap-5">
        <AvisoDeLectura falla={sinVentas} />
        <TraspasosPorRecibir />
        <Pestanas value={tab} onValueChange={setTab}>
          <ListaPestanas className="grid grid-cols-2">
            <Pestana value="ventas" className="justify-center">
              Ventas
            </Pestana>
            <Pestana value="gastos" className="justify-center">
              Gastos
            </Pestana>
          </ListaPestanas>
          <PanelPestana value="ventas">
            <VentasEncargado
              pedidos={pedidos}
              periodo={periodo}
              onPeriodo={setPeriodo}
              onCambio={() => void cargarVentasEncargado()}
            />
          </PanelPestana>
          <PanelPestana value="gastos">
            <GastosEncargado branchId={branchId} />
          </PanelPestana>
        </Pestanas>
      </div>
    </Layout>
  )
}
