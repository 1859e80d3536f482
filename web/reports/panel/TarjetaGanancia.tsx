import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { DIFERENCIA_VISIBLE, gananciaEstimada } from '@/finance/resultados/cifrasDeResultados.ts'
import { leerResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'
import { TarjetaCifra } from '@/reports/panel/TarjetaCifra.tsx'
import { type DiaDeSucursal, useDelDia } from '@/reports/panel/useDelDia.ts'

/** What this month has earned so far, and what makes the figure less than certain. */
export function TarjetaGanancia(dia: DiaDeSucursal) {
  const { datos, falla } = useDelDia('inicio-resultados', dia, leerResultadosDelMes)
  const mes = formatoDeFecha('es-MX', { month: 'long' }).format(fechaDeTexto(dia.hoy))
  const sinCostoInsumos = datos !== undefined && datos.venta > 0 && datos.costo_insumos <= 0
  const estimada = datos ? gananciaEstimada(datos) : 0
  const { dias_con_gastos = 0, dias_con_venta = 0 } = datos?.confiabilidad ?? {}
  return (
    <TarjetaCifra
      titulo={`Ganancia de ${mes}`}
      a="/pos/contabilidad"
      cifra={datos ? formatearMoneda(datos.utilidad_neta, 'lista') : null}
      negativa={datos !== undefined && datos.utilidad_neta < 0}
    >
      <p>
        {falla && !datos ? 'No se pudo calcular' : 'Del 1 a hoy, con la nómina y los gastos fijos ya pagados'}
      </p>
      {/* The figure that the books begin with. */}
      {datos && datos.utilidad_neta - estimada > DIFERENCIA_VISIBLE && (
        <p>
          Ganancia estimada, con lo que falta pagar:{' '}
          <strong className="font-semibold whitespace-nowrap text-foreground tabular-nums">
            {formatearMoneda(estimada, 'lista')}
          </strong>
        </p>
      )}
      {/* Ingredients cost what was bought of them: recipes change no profit. */}
      {sinCostoInsumos && (
        <Salvedad>
          Todavía no hay compras de insumos este mes, así que la ganancia sale casi igual a la venta.{' '}
          <Enlace a="/pos/contabilidad?tab=expenses">Registrar compras</Enlace>
        </Salvedad>
      )}
      {dias_con_gastos < dias_con_venta / 2 && (
        <Salvedad>
          Gastos capturados en {dias_con_gastos} de {cuantos(dias_con_venta, 'día')}: la cifra real puede ser
          menor
        </Salvedad>
      )}
    </TarjetaCifra>
  )
}

function Enlace({ a, children }: { readonly a: string; readonly children: string }) {
  return (
    <Link to={a} className="relative -my-3 inline-block py-3 font-medium underline underline-offset-4">
      {children}
    </Link>
  )
}

const leerResultadosDelMes = (sucursal: string, hoy: string) =>
  leerResultadosPeriodo(sucursal, `${hoy.slice(0, 7)}-01`, hoy)

function Salvedad({ children }: { readonly children: ReactNode }) {
  return (
    <p className="flex gap-2 text-warning">
      <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
      <span>{children}</span>
    </p>
  )
}
