/*
 * Draws a showcase of the charts inside one Apartado, fed with fixed sample figures. Each Grafica
 * takes points that hold a label and a row of numbers, and its series name those numbers by
 * position. The small formatters below turn numbers into text, for the values through `escribir`
 * and for the axis through `escribirEje`. Nothing is fetched and no state is kept, so the figures
 * are the same at each render.
 */
import { Banknote, CreditCard } from 'lucide-react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Grafica } from '@/ui/Grafica.tsx'
import { GraficaBarras } from '@/ui/GraficaBarras.tsx'
import { GraficaPartes } from '@/ui/GraficaPartes.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/**
 * The computed points are not whole: March comes to about 217,610.01. Decimals are switched off so
 * that amounts read as round money.
 */
const enteros = (valor: number) => formatearMoneda(valor, { decimals: 0 })
/**
 * Rounds to the nearest thousand, so 180,000 gives `$180k` but 400 gives `$0k`. That is too coarse
 * for exact values, which go through `enteros` instead.
 */
const miles = (valor: number) => `$${Math.round(valor / 1000)}k`
const minutos = (valor: number) => `${valor} min`

/**
 * The order of `valores` must match the series of the chart, Venta first and Utilidad second.
 * April (i = 2) is a loss of 18,400, which makes the chart cope with a value below zero. Only the
 * last label, at i = 11, moves on to the next year.
 */
const MESES = ['feb', 'mar', 'abr', 'may', 'jun', 'jul', 'ago', 'sep', 'oct', 'nov', 'dic', 'ene'].map(
  (mes, i) => ({
    etiqueta: `${mes} ${i < 11 ? 26 : 27}`,
    valores: [180_000 + 34_000 * Math.sin(i) + i * 9_000, i === 2 ? -18_400 : 21_000 + i * 4_100],
  }),
)
/**
 * The remainder scatters the sales without randomness, between 5,200 and 14,199: day 1 gives
 * 5,200, day 2 gives 13,119 and day 3 gives 12,038. Weekday notes start at Lun and repeat after
 * seven days.
 */
const DIAS = Array.from({ length: 30 }, (_, i) => ({
  etiqueta: `${i + 1} dic`,
  nota: ['Lun', 'Mar', 'Mié', 'Jue', 'Vie', 'Sáb', 'Dom'][i % 7],
  valores: [5_200 + ((i * 7_919) % 9_000)],
}))

export function MuestraGraficas() {
  // The samples include awkward cases: a week with 0 sign-ups, a long dish name, and 9 units
  // beside 412.
  return (
    <Apartado titulo="Gráficas">
      <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-4 lg:grid-cols-2">
        <Tarjeta>
          <Grafica
            titulo="Últimos 12 meses"
            forma="columnas"
            eje="Mes"
            puntos={MESES}
            series={[{ nombre: 'Venta' }, { nombre: 'Utilidad' }]}
            escribir={enteros}
            escribirEje={miles}
          />
        </Tarjeta>
        <Tarjeta>
          <Grafica
            titulo="Tendencia de ventas"
            forma="columnas"
            eje="Día"
            puntos={DIAS}
            series={[{ nombre: 'Ventas' }]}
            escribir={enteros}
            escribirEje={miles}
          />
        </Tarjeta>
        <Tarjeta>
          <Grafica
            titulo="Tiempo de preparación"
            forma="linea"
            eje="Día"
            puntos={[14.2, 12.8, 17.5, 22.1, 19.4, 13].map((valor, i) => ({
              etiqueta: `0${i + 1}/01`,
              valores: [valor],
            }))}
            series={[{ nombre: 'Promedio (min)' }]}
            escribir={minutos}
          />
        </Tarjeta>
        <Tarjeta>
          <Grafica
            titulo="Altas por semana"
            forma="columnas"
            sencilla
            eje="Semana del"
            puntos={[3, 0, 1, 8, 40, 22, 12].map((altas, i) => ({
              etiqueta: `${4 + i} ene`,
              valores: [altas],
            }))}
            series={[{ nombre: 'Altas' }]}
            escribir={String}
          />
        </Tarjeta>
        <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
          <Tarjeta className="grid gap-4">
            <h3 className="font-semibold">Métodos de pago</h3>
            <GraficaPartes
              escribir={enteros}
              porcentajes
              partes={[
                { nombre: 'Efectivo', valor: 48_210, nota: '212 ventas', icono: <Banknote aria-hidden /> },
                {
                  nombre: 'Tarjeta Local',
                  valor: 61_940,
                  nota: '188 ventas',
                  icono: <CreditCard aria-hidden />,
                },
                { nombre: 'Tarjeta Web', valor: 9_120, nota: '31 ventas', icono: <CreditCard aria-hidden /> },
              ]}
            />
          </Tarjeta>
          <Tarjeta className="grid gap-4">
            <h3 className="font-semibold">Ventas por producto</h3>
            <GraficaBarras
              medida="Cantidad"
              escribir={(valor) => `${valor} unidades`}
              partes={[
                { nombre: 'Tacos al pastor', valor: 412 },
                { nombre: 'Enchiladas suizas con pollo y crema de rancho', valor: 208 },
                { nombre: 'Agua de jamaica', valor: 171 },
                { nombre: 'Flan', valor: 9 },
              ]}
            />
            <BarraAvance valor={64} aria-label="Avance hacia el punto de equilibrio" />
          </Tarjeta>
        </div>
      </div>
    </Apartado>
  )
}
