import { useQuery } from '@tanstack/react-query'
import { subDays } from 'date-fns'
import { Salad } from 'lucide-react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { decideSolo } from '@/pos/cancelacion/pinDeEncargado.ts'
import { ConsumosDeHoy } from '@/pos/consumo/ConsumosDeHoy.tsx'
import { ConsumosDeLaSemana } from '@/pos/consumo/ConsumosDeLaSemana.tsx'
import { leerConsumos } from '@/pos/consumo/datosConsumo.ts'
import { FormularioConsumo } from '@/pos/consumo/FormularioConsumo.tsx'

/** Whatever leaves the kitchen without being charged, so that the stock can be accounted for. */
export default function ConsumoInterno() {
  const encargado = decideSolo(useAuth().role)
  const { currentBranchId } = useBranch()
  // A kitchen's tablet shows this screen for days.
  const ahora = new Date(useAhora(60_000))
  const hoy = fechaEnZona(ahora)
  const desde = encargado ? fechaEnZona(subDays(ahora, 7)) : hoy
  // A list that could not be read must not look empty: somebody would write the same meal down again.
  const { data: consumos } = useQuery({
    queryKey: ['consumo-registros', desde, currentBranchId],
    enabled: currentBranchId !== null,
    queryFn: () => leerConsumos(currentBranchId ?? '', desde),
    refetchInterval: 60_000,
  })

  return (
    <Layout>
      <PageHeader
        titulo="Comida de personal y cortesías"
        icono={Salad}
        descripcion="Todo lo que sale de cocina sin cobrarse se registra aquí, siempre. Lo que no se registra aparece como faltante en el inventario."
      />
      <div className="grid items-start gap-5 lg:grid-cols-[3fr_2fr]">
        <FormularioConsumo />
        <div className="grid gap-5">
          <ConsumosDeHoy consumos={consumos?.filter(({ fecha }) => fecha === hoy) ?? null} />
          {encargado && consumos && <ConsumosDeLaSemana consumos={consumos} />}
        </div>
      </div>
    </Layout>
  )
}
