import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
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
  return conForma<TotalesContables | null>(data)
}

interface CifrasDelMesProps {
  /** What is paid again and again, or what was spent and received day by day. */
  readonly de: 'recurrentes' | 'registros'
}

/** What a month comes to, above the lists that it is made of. */
export function CifrasDelMes({ de }: CifrasDelMesProps) {
  const { datos } = useLibro({ clave: ['totales'], leer: leerTotales })
  // A month without wages and one that is still being read are not the same.
  const cifra = (elegir: (totales: NonNullable<typeof datos>) => number) =>
    datos ? formatearMoneda(elegir(datos), 'libros') : '—'
  return (
    <StatStrip
      items={
        de === 'recurrentes'
          ? [
              { etiqueta: 'Nóminas al mes', valor: cifra(({ nominas }) => nominas) },
              { etiqueta: 'Gastos fijos al mes', valor: cifra(({ fijos }) => fijos) },
              { etiqueta: 'Total mensual', valor: cifra(({ nominas, fijos }) => nominas + fijos) },
            ]
          : [
              { etiqueta: 'Gastos registrados este mes', valor: cifra(({ gastos }) => gastos) },
              { etiqueta: 'Ingresos adicionales este mes', valor: cifra(({ ingresos }) => ingresos) },
            ]
      }
    />
  )
}
