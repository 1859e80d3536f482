import { useQueryClient } from '@tanstack/react-query'
import { filtroEmpresa, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useJornada } from '@/core/sucursal/useJornada.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { AccionesRapidas } from '@/reports/panel/AccionesRapidas.tsx'
import { ComparativoSucursales } from '@/reports/panel/ComparativoSucursales.tsx'
import { ControlDeHoy } from '@/reports/panel/ControlDeHoy.tsx'
import { InvitacionRecorrido } from '@/reports/panel/InvitacionRecorrido.tsx'
import { RequiereAtencion } from '@/reports/panel/RequiereAtencion.tsx'
import { TarjetaEquilibrio } from '@/reports/panel/TarjetaEquilibrio.tsx'
import { TarjetaGanancia } from '@/reports/panel/TarjetaGanancia.tsx'
import { TarjetaCuentasHoy, TarjetaVentasHoy } from '@/reports/panel/TarjetasDeHoy.tsx'

const SEGUN_PEDIDOS = [
  ...['inicio-ventas', 'inicio-resultados', 'inicio-control'],
  ...['inicio-pendientes', 'inicio-arranque', 'inicio-comparativo'],
]
/** A busy branch changes orders all the time, and the month's results are added up anew for each reading. */
const ESPERA_MS = 2_000

/** How the branch does today, and what needs a hand. */
export default function Dashboard() {
  const { currentBranchId: sucursal } = useBranch()
  // After midnight the evening's: its tables are still eating. It draws a panel left open overnight anew.
  const hoy = useJornada()
  const consultas = useQueryClient()
  useRealtimeSubscription(
    ['orders'],
    () =>
      consultas.invalidateQueries({
        predicate: ({ queryKey }) => SEGUN_PEDIDOS.includes(String(queryKey[0])),
      }),
    'dashboard-realtime',
    { filtro: filtroSucursal(sucursal) ?? filtroEmpresa(idEmpresaActual()), esperaMs: ESPERA_MS },
  )
  const deHoy = { sucursal, hoy }
  return (
    <Layout>
      <PageHeader titulo={enPalabras(hoy)} pagina="Inicio" />
      <div className="grid grid-cols-[minmax(0,1fr)] gap-6">
        <InvitacionRecorrido />
        {/* How the day goes is what a phone shows first. Where there is room, what needs a hand stands beside the branches. */}
        <div className="flex flex-wrap items-start gap-6 *:min-w-0 *:basis-full *:empty:hidden">
          <div className="peer xl:flex-[3_1_45%]">
            <ComparativoSucursales />
          </div>
          <div className="flex flex-wrap gap-3 *:min-w-min *:flex-1 *:basis-32 md:gap-4 xl:peer-[:not(:empty)]:order-1">
            <TarjetaVentasHoy {...deHoy} />
            <TarjetaGanancia {...deHoy} />
            <TarjetaCuentasHoy {...deHoy} />
          </div>
          <div className="xl:flex-[2_1_30%]">
            <RequiereAtencion {...deHoy} />
          </div>
        </div>
        <TarjetaEquilibrio {...deHoy} />
        <ControlDeHoy {...deHoy} />
        <AccionesRapidas />
      </div>
    </Layout>
  )
}

/** "Lunes 21 de diciembre" */
function enPalabras(fecha: string): string {
  const parte = (opciones: Intl.DateTimeFormatOptions) =>
    formatoDeFecha('es-MX', opciones).format(fechaDeTexto(fecha))
  return conMayuscula(`${parte({ weekday: 'long' })} ${parte({ day: 'numeric', month: 'long' })}`)
}
