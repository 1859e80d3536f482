/*
 * Shows the platform's totals: restaurants, orders, paid volume, weekly sign-ups and unfinished
 * setups. A single read through useLectura supplies every figure, and nothing is drawn from it
 * until the data is there. Counts are written by numeroPlataforma, while the two volumes go
 * through montosPorMoneda because they come as one amount for each currency.
 */
import { useLectura } from '@/core/backend/useLectura.ts'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { AltasPorSemana } from '@/platform/console/AltasPorSemana.tsx'
import { FallaPlataforma } from '@/platform/console/FallaPlataforma.tsx'
import { llamarPlataforma } from '@/platform/console/llamarPlataforma.ts'
import { montosPorMoneda } from '@/platform/console/monedaPlataforma.ts'
import { numeroPlataforma } from '@/platform/console/numeroPlataforma.ts'
import { SeccionPlataforma } from '@/platform/console/SeccionPlataforma.tsx'
import { TarjetaDato } from '@/platform/console/TarjetaDato.tsx'
import { Cargando } from '@/ui/Cargando.tsx'

export function ResumenPlataforma() {
  const { datos, falla, causa } = useLectura({
    clave: ['plataforma_resumen'],
    // The literal name also fixes the type: datos has the shape that RespuestasPlataforma gives
    // under plataforma_resumen.
    leer: () => llamarPlataforma('plataforma_resumen'),
  })
  // Data comes before failure: as long as there are figures they are shown, even with falla set.
  // Only without them does the failure, or else the loading sign, take the whole page.
  if (!datos) return falla ? <FallaPlataforma causa={causa} /> : <Cargando />
  return (
    <>
      <PageHeader titulo="Resumen" />
      <div className="grid grid-cols-2 gap-3 sm:gap-4 xl:grid-cols-4">
        <TarjetaDato
          titulo="Empresas"
          valor={numeroPlataforma(datos.empresas)}
          nota={`${numeroPlataforma(datos.sucursales)} sucursales`}
        />
        <TarjetaDato
          titulo="Pedidos (30 días)"
          valor={numeroPlataforma(datos.pedidos_30d)}
          nota={`${numeroPlataforma(datos.pedidos_total)} en total`}
        />
        <TarjetaDato titulo="GMV pagado (30 días)" valor={montosPorMoneda(datos.gmv_30d)} />
        <TarjetaDato titulo="GMV pagado (total)" valor={montosPorMoneda(datos.gmv_total)} />
      </div>
      <div className="mt-4 grid gap-4 lg:grid-cols-[2fr_1fr]">
        <AltasPorSemana semanas={datos.altas_por_semana} />
        <SeccionPlataforma titulo="Atención">
          <p className="flex items-baseline justify-between gap-4">
            Sin terminar el asistente
            <span className="text-lg font-semibold tabular-nums">
              {numeroPlataforma(datos.sin_onboarding)}
            </span>
          </p>
        </SeccionPlataforma>
      </div>
    </>
  )
}
