/*
 * Shows the form for registering uncharged food next to lists of what has been registered. One
 * query feeds both lists: its result is narrowed to today for the first and passed on whole to the
 * second, which appears just for roles that decideSolo accepts. The branch and the start date are
 * part of the query key, so changing either one reads anew instead of showing another branch's
 * records.
 */
import { useQuery } from '@tanstack/react-query'
import { Salad } from 'lucide-react'
import { masDias } from '@/core/fechas/masDias.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useJornada } from '@/core/sucursal/useJornada.ts'
import { decideSolo } from '@/pos/cancelacion/pinDeEncargado.ts'
import { ConsumosDeHoy } from '@/pos/consumo/ConsumosDeHoy.tsx'
import { ConsumosDeLaSemana } from '@/pos/consumo/ConsumosDeLaSemana.tsx'
import { leerConsumos } from '@/pos/consumo/datosConsumo.ts'
import { FormularioConsumo } from '@/pos/consumo/FormularioConsumo.tsx'

/** Whatever leaves the kitchen without being charged, so that the stock can be accounted for. */
export default function ConsumoInterno() {
  const encargado = decideSolo(useAuth().role)
  const { currentBranchId } = useBranch()
  const hoy = useJornada()
  // The role widens the read itself, not just the display: with masDias(hoy, -7) the start lies
  // seven days before today, otherwise it is today. Filtering for today is still needed below,
  // because the wider result holds earlier days too.
  const desde = encargado ? masDias(hoy, -7) : hoy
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
          <ConsumosDeHoy consumos={consumos?.filter(({ fecha }) => fecha >= hoy) ?? null} />
          {encargado && consumos && <ConsumosDeLaSemana consumos={consumos} />}
        </div>
      </div>
    </Layout>
  )
}
