import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { useLibro } from '@/finance/libros/useLibro.ts'

interface TotalesContables {
  readonly nominas: number
  readonly fijos: number
  readonly gastos: number
  readonly ingresos: number
}

async function leerTotales(branchId: string): Promise<TotalesContables | null> {
  const { data } = await clienteBackend
    .rpc('totales_contables', { p_branch: branchId })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data as unknown as TotalesContables | null
}

interface CifrasDelMesProps {
  /** What is paid again and again, or what was spent and received day by day. */
  readonly de: 'recurrentes' | 'registros'
}

/** What a month comes to, above the lists that it is made of. */
export function CifrasDelMes({ de }: CifrasDelMesProps) {
  const { datos } = useLibro({ clave: ['totales'], leer: leerTotales })
  const { nominas = 0, fijos = 0, gastos, ingresos } = datos ?? {}
  return (
    <StatStrip
      items={
        de === 'recurrentes'
          ? [
              { etiqueta: 'Nóminas al mes', valor: formatearMoneda(nominas) },
              { etiqueta: 'Gastos fijos al mes', valor: formatearMoneda(fijos) },
              { etiqueta: 'Total mensual', valor: formatearMoneda(nominas + fijos) },
            ]
          : [
              { etiqueta: 'Gastos registrados este mes', valor: formatearMoneda(gastos) },
              { etiqueta: 'Ingresos adicionales este mes', valor: formatearMoneda(ingresos) },
            ]
      }
    />
  )
}
