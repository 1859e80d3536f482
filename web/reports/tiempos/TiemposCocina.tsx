/*
 * Reports how long the kitchen took over a period: overall figures, averages by hour, day,
 * category and product, and the slowest orders. The backend does the adding up; TiemposCocina
 * picks the period and tells loading, nothing measured and data apart, and Tiempos lays out what
 * arrived. The helpers below turn single values into text or a tone. Nothing is sorted or cut
 * here, so the lists appear in the order they were received.
 */
import { Timer } from 'lucide-react'
import type { ReactNode } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { diaYMesEnCifras } from '@/core/fechas/diaYMesEnCifras.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import type { Periodo } from '@/core/fechas/rangoDePeriodo.ts'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { Cifras, type TonoDeCifra } from '@/reports/cifras/Cifras.tsx'
import { PeriodoDeReporte } from '@/reports/cifras/PeriodoDeReporte.tsx'
import { porcentajeDe } from '@/reports/cifras/porcentajeDe.ts'
import { useDeLaSucursal } from '@/reports/cifras/useDeLaSucursal.ts'
import {
  type ComandaLenta,
  formatearMinutos,
  leerTiemposDeCocina,
  type TiemposDeCocina,
} from '@/reports/tiempos/TiemposDeCocina.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Grafica } from '@/ui/Grafica.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

const PERIODOS: readonly OpcionDeSelector<Periodo>[] = [
  { valor: 'mes', etiqueta: 'Este mes' },
  { valor: 'hoy', etiqueta: 'Hoy' },
  { valor: 'ayer', etiqueta: 'Ayer' },
  { valor: '7', etiqueta: 'Última semana' },
]

/**
 * Writes the values of both charts, which stay in plain minutes, so 75 reads "75 min" there, while
 * formatearMinutos gives "1h 15min" in the figures and tables.
 */
const enMinutos = (minutos: number) => `${minutos} min`

/** How long guests wait for the kitchen, and for what. */
export default function TiemposCocina() {
  // Three outcomes have to be told apart: an object with times, null when the reading worked but
  // no order was measured, and undefined while there is nothing yet.
  const { datos, falla, rango, setRango } = useDeLaSucursal({
    clave: 'reporte-tiempos',
    leer: (branchId, { primerDia, ultimoDia }) => leerTiemposDeCocina(branchId, primerDia, ultimoDia),
    alFallar: 'No se pudieron cargar los tiempos de cocina',
  })
  // The comparison with null must stay strict. With a loose one, undefined would match too, and
  // the page would claim there are no data while it is still loading.
  return (
    <>
      <PeriodoDeReporte rango={rango} onRango={setRango} periodos={PERIODOS} meses={1} />
      <AvisoDeLectura falla={falla} />
      {datos ? (
        <Tiempos {...datos} />
      ) : datos === null ? (
        <EstadoVacio
          icono={Timer}
          titulo="No hay datos de preparación para este periodo"
          texto="Los tiempos se registran cuando cocina tacha los productos"
        />
      ) : (
        <Cargando>Cargando datos de tiempos...</Cargando>
      )}
    </>
  )
}

/**
 * Takes the percentage of orders that were on time. Both bounds belong to the better tone: 80 is
 * still "exito", 79 and 60 are "alerta", 59 is "peligro".
 */
function tonoDe(aTiempo: number): TonoDeCifra {
  if (aTiempo >= 80) return 'exito'
  return aTiempo >= 60 ? 'alerta' : 'peligro'
}

/**
 * Rendered just when at least one order was measured, since leerTiemposDeCocina returns null for
 * zero, so the share on time has a divisor above zero.
 */
function Tiempos(tiempos: TiemposDeCocina) {
  const { comandas, promedio, limite, horas, dias, productos, categorias, lentas } = tiempos
  // The same number is printed and given to tonoDe, so text and colour can't disagree. With 45 of
  // 60 orders on time it is 75, an "alerta".
  const aTiempo = porcentajeDe(tiempos.a_tiempo, comandas)
  // Shared by both charts. There is one series, which is why each point carries an array with a
  // single value.
  const comunes = { series: [{ nombre: 'Promedio (min)' }], escribir: enMinutos }
  // Hours are padded, so 9 becomes "09:00". Days are cut from their text, "2026-03-05" becoming
  // "05/03", because parsing such a date as UTC could move it to the day before in local time. The
  // daily trend needs at least two days to show a direction. A product turns red above one and a
  // half times the general average: with an average of 12 minutes, 18 stays plain and 19 is
  // marked.
  return (
    <>
      <Cifras
        cifras={[
          {
            etiqueta: 'Promedio General',
            valor: formatearMinutos(promedio),
            nota: `${comandas} comandas (de 2 a 90 min)`,
          },
          { etiqueta: 'Más Rápida', valor: formatearMinutos(tiempos.minimo), tono: 'exito' },
          { etiqueta: 'Más Lenta', valor: formatearMinutos(tiempos.maximo), tono: 'peligro' },
          {
            etiqueta: 'A tiempo',
            valor: `${aTiempo} %`,
            tono: tonoDe(aTiempo),
            nota: `en ${limite} min o menos (Áreas de preparación)`,
          },
        ]}
      />
      <div className="grid grid-cols-1 items-start gap-5 lg:grid-cols-2">
        <Tarjeta>
          <Grafica
            titulo="Tiempo Promedio por Hora del Día"
            forma="columnas"
            eje="Hora"
            puntos={horas.map(({ hora, promedio: minutos }) => ({
              etiqueta: `${String(hora).padStart(2, '0')}:00`,
              valores: [minutos],
            }))}
            {...comunes}
          />
        </Tarjeta>
        {dias.length > 1 && (
          <Tarjeta>
            <Grafica
              titulo="Tendencia Diaria"
              forma="linea"
              eje="Día"
              puntos={dias.map(({ dia, promedio: minutos }) => ({
                etiqueta: `${dia.slice(8)}/${dia.slice(5, 7)}`,
                valores: [minutos],
              }))}
              {...comunes}
            />
          </Tarjeta>
        )}
        <Seccion titulo="Promedio por Categoría">
          <ul className="divide-y text-sm">
            {categorias.map(({ nombre, cuantos, promedio: minutos }) => (
              <Renglon key={nombre} nombre={nombre} cuantos={cuantos}>
                <strong>{formatearMinutos(minutos)}</strong>
              </Renglon>
            ))}
          </ul>
        </Seccion>
        <Seccion titulo="Promedio por Producto (Top 15)">
          <ul className="divide-y text-sm">
            {productos.map(({ nombre, cuantos, promedio: minutos }) => (
              <Renglon key={nombre} nombre={nombre} cuantos={cuantos}>
                <strong className={minutos > promedio * 1.5 ? 'text-destructive' : undefined}>
                  {formatearMinutos(minutos)}
                </strong>
              </Renglon>
            ))}
          </ul>
        </Seccion>
      </div>
      <Seccion titulo="Comandas Más Lentas">
        <Tabla>
          <thead>
            <tr>
              <CeldaTitulo>Fecha/Hora</CeldaTitulo>
              <CeldaTitulo>Mesa/Tipo</CeldaTitulo>
              <CeldaTitulo>Productos</CeldaTitulo>
              <CeldaTitulo className="text-right">Tiempo</CeldaTitulo>
            </tr>
          </thead>
          <tbody>
            {lentas.map((comanda) => (
              <Fila key={comanda.id}>
                <Celda className="@md:whitespace-nowrap">{diaYHora(comanda.empezo)}</Celda>
                <Celda className="@md:whitespace-nowrap">{lugarDe(comanda)}</Celda>
                <Celda className="@md:min-w-48">{comanda.productos}</Celda>
                <Celda className="text-right font-semibold whitespace-nowrap">
                  {formatearMinutos(comanda.minutos)}
                </Celda>
              </Fila>
            ))}
          </tbody>
        </Tabla>
      </Seccion>
    </>
  )
}

/** "03/01 14:05" */
const diaYHora = (momento: string) =>
  [
    diaYMesEnCifras(
      formatearFecha(momento, { day: '2-digit' }),
      formatearFecha(momento, { month: '2-digit' }),
    ),
    formatearFecha(momento, 'hora'),
  ].join(' ')

/**
 * The order of the checks decides. Delivery comes before the takeaway flag, and both come before
 * the table, so an order that has a table number but is to be taken away reads as takeaway.
 */
function lugarDe({ para_llevar, mesa, tipo }: ComandaLenta): string {
  if (tipo === 'delivery') return tiposDePedido.delivery
  if (para_llevar) return tiposDePedido.pickup
  // The table is compared with null, so a table 0 would still be named. Without a table the raw
  // type is shown, and a dash where that is null or empty.
  return mesa === null ? tipo || '—' : `Mesa ${mesa}`
}

interface RenglonProps {
  readonly nombre: string
  /**
   * How many products the average rests on, shown as a badge so that an average of few can be told
   * from one of many.
   */
  readonly cuantos: number
  readonly children: ReactNode
}

/**
 * The row shared by categories and products. The caller passes the time as children because the
 * product list colours it and the category list does not.
 */
function Renglon({ nombre, cuantos, children }: RenglonProps) {
  return (
    <li className="flex items-center gap-3 py-2.5 tabular-nums">
      <span className="min-w-0">{nombre}</span>
      <Insignia>{cuantos === 1 ? '1 producto' : `${cuantos} productos`}</Insignia>
      <span className="ml-auto whitespace-nowrap">{children}</span>
    </li>
  )
}
