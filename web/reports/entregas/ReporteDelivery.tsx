import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { BotonesPeriodo } from '@/core/fechas/BotonesPeriodo.tsx'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import type { Periodo } from '@/core/fechas/rangoDePeriodo.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { Cifras } from '@/reports/cifras/Cifras.tsx'
import { useDeLaSucursal } from '@/reports/cifras/useDeLaSucursal.ts'
import type { EstadisticasEntregas } from '@/reports/entregas/estadisticasEntregas.ts'
import { cargarEstadisticasEntregas } from '@/reports/entregas/leerEntregas.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Insignia, type TonoInsignia } from '@/ui/Insignia.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

const PERIODOS_ENTREGAS: readonly OpcionDeSelector<Periodo>[] = [
  { valor: 'hoy', etiqueta: 'Hoy' },
  { valor: '7', etiqueta: 'Últimos 7 días' },
  { valor: 'mes', etiqueta: 'Este mes' },
  { valor: '30', etiqueta: 'Últimos 30 días' },
]

const ESTADOS: Readonly<Record<string, { readonly etiqueta: string; readonly tono: TonoInsignia }>> = {
  delivered: { etiqueta: 'Entregado', tono: 'exito' },
  en_route: { etiqueta: 'En Camino', tono: 'info' },
  assigned: { etiqueta: 'Asignado', tono: 'neutro' },
  cancelled: { etiqueta: 'Cancelado', tono: 'peligro' },
}

/** How many deliveries each driver made, and how fast. */
export default function ReporteDelivery() {
  const { datos, falla, rango, setRango } = useDeLaSucursal({
    clave: 'reporte-entregas',
    leer: (branchId, { desde, hasta }) => cargarEstadisticasEntregas(branchId, desde, hasta),
  })
  return (
    <>
      <BotonesPeriodo periodos={PERIODOS_ENTREGAS} valor={rango} onCambio={setRango} />
      <AvisoDeLectura falla={falla} />
      {datos ? <Estadisticas {...datos} /> : <Cargando />}
    </>
  )
}

function Estadisticas({
  completedToday,
  avgDeliveryTime,
  totalDeliveries,
  driverStats,
  recentDeliveries,
}: EstadisticasEntregas) {
  return (
    <>
      <Cifras
        cifras={[
          { etiqueta: 'Entregas Hoy', valor: completedToday },
          { etiqueta: 'Tiempo Promedio', valor: `${avgDeliveryTime} min` },
          { etiqueta: 'Entregas en el periodo', valor: totalDeliveries },
        ]}
      />
      <div className="grid grid-cols-1 items-start gap-5 lg:grid-cols-2">
        <Seccion titulo="Rendimiento por Repartidor">
          {driverStats.length === 0 ? (
            <p className="text-sm text-muted-foreground">No hay datos de entregas aún</p>
          ) : (
            <ul className="divide-y text-sm tabular-nums">
              {driverStats.map(({ driver_id, driver_name, completed, avgTime }) => (
                <li
                  key={driver_id}
                  className="flex items-center justify-between gap-4 py-3 first:pt-0 last:pb-0"
                >
                  <span>
                    <span className="font-medium">{driver_name}</span>
                    <span className="block text-muted-foreground">{cuantos(completed, 'entrega')}</span>
                  </span>
                  <span className="text-right">
                    <span className="text-base font-semibold">{avgTime} min</span>
                    <span className="block text-xs text-muted-foreground">promedio</span>
                  </span>
                </li>
              ))}
            </ul>
          )}
        </Seccion>
        <Seccion titulo="Entregas Recientes">
          {recentDeliveries.length === 0 ? (
            <p className="text-sm text-muted-foreground">No hay entregas recientes</p>
          ) : (
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
            <div ref={mostrarQueSigue} tabIndex={0} className="h-96 overflow-y-auto">
              <ul className="divide-y text-sm">
                {recentDeliveries.map((entrega) => (
                  <Reciente key={entrega.id} {...entrega} />
                ))}
              </ul>
            </div>
          )}
        </Seccion>
      </div>
    </>
  )
}

function Reciente(entrega: EstadisticasEntregas['recentDeliveries'][number]) {
  const estado = ESTADOS[entrega.status]
  const minutos = entrega.delivery_time_minutes
  return (
    <li className="flex items-start justify-between gap-4 py-3 first:pt-0">
      <div className="min-w-0">
        <p className="font-medium">{entrega.customer_name}</p>
        <p className="truncate text-muted-foreground">{entrega.customer_address}</p>
        <p className="mt-1 flex flex-wrap items-center gap-2">
          <Insignia tono={estado?.tono}>{estado?.etiqueta ?? entrega.status}</Insignia>
          <span className="text-muted-foreground">{entrega.driver_name}</span>
        </p>
      </div>
      <span className="font-semibold whitespace-nowrap tabular-nums">
        {minutos === null ? formatearFecha(entrega.assigned_at, 'hora') : `${minutos} min`}
      </span>
    </li>
  )
}
