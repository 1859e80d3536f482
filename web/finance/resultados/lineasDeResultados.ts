import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cifrasDeResultados, DIFERENCIA_VISIBLE } from '@/finance/resultados/cifrasDeResultados.ts'
import type { LineaResultadoProps } from '@/finance/resultados/LineaResultado.tsx'
import type { ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

export const etiquetasDeGasto: Readonly<Record<string, string>> = {
  supplies: 'Insumos y desechables',
  services: 'Servicios',
  transport: 'Transporte',
  maintenance: 'Mantenimiento',
  marketing: 'Publicidad',
  other: 'Otros (incluye sin categoría)',
}

/** The income statement of a period, from sales down to the estimated profit. */
export function lineasDeResultados(resultados: ResultadosPeriodo): LineaResultadoProps[] {
  const { nomina, fijos, ganancia } = cifrasDeResultados(resultados, resultados.dias)
  const costo = (etiqueta: string, monto: number, nota?: string): LineaResultadoProps => ({
    etiqueta,
    monto,
    negativo: true,
    ...(nota && { nota }),
  })
  const siHubo = (linea: LineaResultadoProps) => (linea.monto > 0 ? [linea] : [])
  const conPagado = (etiqueta: string, monto: number, pagado: number) =>
    costo(
      etiqueta,
      monto,
      monto - pagado > DIFERENCIA_VISIBLE ? `pagado ${formatearMoneda(pagado)}` : undefined,
    )
  return [
    { etiqueta: 'Ventas (sin propinas)', monto: resultados.venta },
    costo('Ingredientes', resultados.insumos_gastos),
    ...siHubo(costo('Insumos recibidos de bodega', resultados.insumos_bodega)),
    { etiqueta: 'Utilidad bruta', monto: resultados.utilidad_bruta, fuerte: true },
    conPagado('Nómina', nomina, resultados.nomina),
    conPagado('Renta y servicios fijos', fijos, resultados.fijos),
    ...Object.entries(resultados.otros_gastos).map(([categoria, monto]) =>
      costo(etiquetasDeGasto[categoria] ?? categoria, monto),
    ),
    costo('Comisión terminal Mercado Pago', resultados.comision_terminal),
    ...siHubo(costo('Comisión pagos en línea', resultados.comision_stripe, 'estimada')),
    ...siHubo(costo('Costos centrales', resultados.costos_centrales)),
    { etiqueta: 'Ganancia estimada', monto: ganancia, fuerte: true, negativo: ganancia < 0 },
  ]
}
