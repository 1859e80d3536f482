/*
 * Draws the sales analysis of one branch over a chosen period: products, hours, payment methods,
 * staff, and strong and weak days. `useDeLaSucursal` holds the period and runs two readings for
 * it, which are merged into one object that feeds the charts. The helpers further down only shape
 * or label those figures; nothing is read again. The weak days also need the limits of the period,
 * so the charts wait for both data and limits.
 */
import { Banknote, CreditCard } from 'lucide-react'
import type { ReactNode } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { Periodo } from '@/core/fechas/rangoDePeriodo.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { leerVentasPeriodo, type VentaPorMetodo } from '@/finance/ventas/VentasPeriodo.ts'
import { COLOR_OTRO_METODO, coloresMetodoPago } from '@/payments/coloresMetodoPago.ts'
import { diasDeVenta, mejoresDias } from '@/reports/analisis/DiaDeVenta.ts'
import { DiasFlojos } from '@/reports/analisis/DiasFlojos.tsx'
import { FilaDeDia } from '@/reports/analisis/FilaDeDia.tsx'
import { leerVentasDetalladas, type VentasDetalladas } from '@/reports/cifras/leerVentasDetalladas.ts'
import { PeriodoDeReporte } from '@/reports/cifras/PeriodoDeReporte.tsx'
import { useDeLaSucursal } from '@/reports/cifras/useDeLaSucursal.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Grafica } from '@/ui/Grafica.tsx'
import { GraficaBarras } from '@/ui/GraficaBarras.tsx'
import { GraficaPartes } from '@/ui/GraficaPartes.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

const PERIODOS: readonly OpcionDeSelector<Periodo>[] = [
  { valor: 'mes', etiqueta: 'Este mes' },
  { valor: 'hoy', etiqueta: 'Hoy' },
  { valor: '7', etiqueta: 'Últimos 7 días' },
  { valor: '30', etiqueta: 'Últimos 30 días' },
]
const MAS_VENDIDOS = 10

/** What sells, when, by whom and how it is paid. */
export default function AnalisisVentas() {
  const { datos, falla, rango, setRango, limites } = useDeLaSucursal({
    clave: 'reporte-analisis',
    leer: async (branchId, { primerDia, ultimoDia }) => {
      // Both readings run at once over the same days. If one fails the whole reading fails, so
      // figures of just one of them are not shown.
      const [ventas, detalle] = await Promise.all([
        leerVentasPeriodo([branchId], primerDia, ultimoDia),
        leerVentasDetalladas(branchId, primerDia, ultimoDia),
      ])
      // Where both have a field of the same name, the one from `detalle` wins.
      return { ...ventas, ...detalle }
    },
  })
  // Before the first figures the period can still be changed, and a failure shows its notice. Past
  // this point the notice stands above the figures instead of replacing them.
  if (!datos || !limites) {
    return (
      <>
        <PeriodoDeReporte rango={rango} onRango={setRango} periodos={PERIODOS} />
        <AvisoDeLectura falla={falla} />
        <Cargando />
      </>
    )
  }
  // One list serves both ends: `mejoresDias` picks from it, and `DiasFlojos` gets it whole with
  // the first and last day of the period.
  const dias = diasDeVenta(datos.dias)
  // The order matters: position gives each day its number, and the total of the first one is the
  // `mayor` handed to every row.
  const mejores = mejoresDias(dias)
  // Takes the first ten as they come, so the ranking rests on the order in which the reading
  // delivers the products.
  const masVendidos = datos.productos.slice(0, MAS_VENDIDOS)
  // Hours without sales are left out of the columns: with sales only at 9 and 13, the points are
  // "09:00" and "13:00" and nothing between. An empty list of products, methods, staff or best
  // days gives way to a short text instead.
  return (
    <>
      <PeriodoDeReporte rango={rango} onRango={setRango} periodos={PERIODOS} />
      <AvisoDeLectura falla={falla} />
      <div className="grid grid-cols-1 items-start gap-5 lg:grid-cols-2">
        <Seccion titulo="Productos Más Vendidos">
          <OSinDatos hay={masVendidos.length > 0}>
            <GraficaBarras
              medida="Cantidad"
              escribir={(cantidad) => `${formatearNumero(cantidad)} unidades`}
              partes={masVendidos.map(({ nombre, cantidad }) => ({ nombre, valor: cantidad }))}
            />
          </OSinDatos>
        </Seccion>
        <Tarjeta>
          <Grafica
            titulo="Ventas por Hora"
            forma="columnas"
            eje="Hora"
            puntos={datos.horas
              .filter(({ venta }) => venta > 0)
              .map(({ hora, venta }) => ({
                etiqueta: `${String(hora).padStart(2, '0')}:00`,
                valores: [venta],
              }))}
            series={[{ nombre: 'Ventas' }]}
            escribir={formatearMoneda}
            escribirEje={(venta) => formatearMoneda(venta, { decimals: 0 })}
          />
        </Tarjeta>
        <Seccion titulo="Métodos de Pago">
          <OSinDatos hay={datos.metodos.length > 0}>
            <GraficaPartes porcentajes escribir={formatearMoneda} partes={partesDeMetodos(datos.metodos)} />
          </OSinDatos>
        </Seccion>
        <Seccion titulo="Desempeño del Personal">
          <OSinDatos hay={datos.personal.length > 0}>
            <Personal personal={datos.personal} />
          </OSinDatos>
        </Seccion>
        <div className="lg:col-span-2">
          <Seccion titulo="Días con Mayor Venta">
            <OSinDatos hay={mejores.length > 0}>
              <ol className="grid gap-x-8 lg:grid-cols-2">
                {mejores.map((dia, lugar) => (
                  <FilaDeDia
                    key={dia.date}
                    dia={dia}
                    mayor={mejores[0]?.total ?? 0}
                    antes={<Lugar lugar={lugar}>#{lugar + 1}</Lugar>}
                  />
                ))}
              </ol>
            </OSinDatos>
          </Seccion>
        </div>
        <DiasFlojos dias={dias} desde={limites.primerDia} hasta={limites.ultimoDia} />
      </div>
    </>
  )
}

/**
 * The caller has already created the children as elements, but React renders them only if they are
 * returned, so a chart does not mount for an empty list.
 */
function OSinDatos({ hay, children }: { readonly hay: boolean; readonly children: ReactNode }) {
  return hay ? children : <p className="text-sm text-muted-foreground">No hay datos</p>
}

/** The first three stand out. */
function Lugar({ lugar, children }: { readonly lugar: number; readonly children: ReactNode }) {
  // `lugar` counts from zero, so 0, 1 and 2 stand out. The visible number comes as children
  // because one list writes "#1" and the other "1".
  return <Insignia tono={lugar < 3 ? 'marca' : 'neutro'}>{children}</Insignia>
}

/** What nobody said a method of was paid in cash. */
function partesDeMetodos(metodos: readonly VentaPorMetodo[]) {
  // Merged before anything is added up, so cash appears as one part: 200 in `efectivo` and 50 in
  // `sin método` give a single part of 250.
  const porMetodo = agrupar(metodos, ({ metodo }) => (metodo === 'sin método' ? 'efectivo' : metodo))
  // Within a group, the sales add up to the size of the part and the payments to the count in its
  // note.
  return [...porMetodo].map(([metodo, suyos]) => {
    // Only cash gets the banknote; every other method, known or not, shows the card. A method
    // without a colour of its own takes the shared one.
    const Icono = metodo === 'efectivo' ? Banknote : CreditCard
    return {
      nombre: nombreDeMetodo(metodo),
      valor: suyos.reduce((suma, { venta }) => suma + venta, 0),
      color: coloresMetodoPago[metodo] ?? COLOR_OTRO_METODO,
      icono: <Icono aria-hidden />,
      nota: `${suyos.reduce((suma, { pagos }) => suma + pagos, 0)} ventas`,
    }
  })
}

function nombreDeMetodo(metodo: string): string {
  // Named apart from `tarjeta_web`, so that the two kinds of card can be told from each other.
  // Other methods show their own key with a capital: `efectivo` becomes "Efectivo".
  if (metodo === 'tarjeta') return 'Tarjeta Local'
  return metodo === 'tarjeta_web' ? 'Tarjeta Web' : conMayuscula(metodo)
}

/**
 * Keeps the order of the reading, and a person's place is the position in it. The average divides
 * the sales by that person's orders: 900 over 12 orders gives 75. An empty name falls back to
 * "Desconocido" just as a missing one does.
 */
function Personal({ personal }: Pick<VentasDetalladas, 'personal'>) {
  return (
    <ol className="divide-y text-sm tabular-nums">
      {personal.map(({ id, nombre, pedidos, venta }, lugar) => (
        <li key={id} className="flex items-center gap-3 py-2.5">
          <Lugar lugar={lugar}>{lugar + 1}</Lugar>
          <span className="min-w-0 flex-1">
            <span className="font-medium">{nombre || 'Desconocido'}</span>
            <span className="block text-muted-foreground">{cuantos(pedidos, 'orden', 'órdenes')}</span>
          </span>
          <span className="text-right">
            <strong>{formatearMoneda(venta)}</strong>
            <span className="block text-muted-foreground">{formatearMoneda(venta / pedidos)} promedio</span>
          </span>
        </li>
      ))}
    </ol>
  )
}
