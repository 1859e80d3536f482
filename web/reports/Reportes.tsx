/*
 * Lays out the reports of a branch in tabs, with the open tab kept by `useTabParam`. The sales tab
 * comes with the page, and the others load their code on demand inside `Panel`. A delivery picked
 * in the sales tab travels up through `setEntrega` to the detail view, which sits outside the tabs
 * and clears it on closing.
 */
import { ChartColumn } from 'lucide-react'
import { type ReactNode, Suspense, useState } from 'react'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { DetalleEntrega } from '@/reports/entregas/DetalleEntrega.tsx'
import { PestanaVentas } from '@/reports/ventas/PestanaVentas.tsx'
import { useVentasReporte } from '@/reports/ventas/useVentasReporte.ts'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/**
 * Each import sits inside a function, so its code is fetched when the report is first drawn and
 * not with the page. These components suspend meanwhile and need a `Suspense` above them, which
 * `Panel` provides.
 */
const VentasPorProducto = cargaPerezosa(() => import('@/reports/productos/VentasPorProducto.tsx'))
const TiemposCocina = cargaPerezosa(() => import('@/reports/tiempos/TiemposCocina.tsx'))
const AnalisisVentas = cargaPerezosa(() => import('@/reports/analisis/AnalisisVentas.tsx'))
const HistorialCaja = cargaPerezosa(() => import('@/reports/caja/HistorialCaja.tsx'))
const ReporteDelivery = cargaPerezosa(() => import('@/reports/entregas/ReporteDelivery.tsx'))
const AsistenciaReporte = cargaPerezosa(() => import('@/reports/asistencia/AsistenciaReporte.tsx'))

/** What a branch sold and how it worked. */
export default function Reportes() {
  // Sales is the tab shown by default, which is why it is the one imported directly.
  const [tab, fijarTab] = useTabParam('ventas')
  // Called by the page and not by the panel, so the sales report's state belongs to the page,
  // whichever tab is open.
  const ventas = useVentasReporte()
  // The delivery whose detail is open; null when there is none.
  const [entrega, setEntrega] = useState<string | null>(null)
  return (
    <Layout>
      <PageHeader titulo="Reportes" icono={ChartColumn} />
      <Pestanas value={tab} onValueChange={fijarTab}>
        <ListaPestanas>
          <Pestana value="ventas">Ventas</Pestana>
          <Pestana value="productos">Productos</Pestana>
          <Pestana value="tiempos">Tiempos</Pestana>
          <Pestana value="analytics">Análisis</Pestana>
          <Pestana value="caja">Caja</Pestana>
          <Pestana value="delivery">Delivery</Pestana>
          <Pestana value="asistencia">Asistencia</Pestana>
        </ListaPestanas>
        <PanelPestana value="ventas">
          <PestanaVentas ventas={ventas} onVerEntrega={setEntrega} />
        </PanelPestana>
        <Panel value="productos">
          <VentasPorProducto />
        </Panel>
        <Panel value="tiempos">
          <TiemposCocina />
        </Panel>
        <Panel value="analytics">
          <AnalisisVentas />
        </Panel>
        <Panel value="caja">
          <HistorialCaja />
        </Panel>
        <Panel value="delivery">
          <ReporteDelivery />
        </Panel>
        <Panel value="asistencia">
          <AsistenciaReporte />
        </Panel>
      </Pestanas>
      <DetalleEntrega pedido={entrega} onCerrar={() => setEntrega(null)} />
    </Layout>
  )
}

/**
 * Each panel has its own `Suspense`, so while a report loads only that panel shows the skeleton.
 * Without it the nearest boundary further up would take the header and the tabs away too.
 */
function Panel({ value, children }: { readonly value: string; readonly children: ReactNode }) {
  return (
    <PanelPestana value={value} className="grid grid-cols-1 gap-5">
      <Suspense fallback={<EsqueletoLista />}>{children}</Suspense>
    </PanelPestana>
  )
}
