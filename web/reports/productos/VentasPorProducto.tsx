/*
 * Shows how many units of each dish were sold in a period and what they brought, as figures, bars
 * and a list. The period's sales come from useDeLaSucursal and the menu from a separate reading;
 * the ids ticked in SelectorProductos then narrow the sales in memory, without another query.
 * VentasPorProducto holds the choice and the period, and Vendidos receives the narrowed list and
 * adds it up. Because Vendidos is mounted anew whenever period or choice changes, its scrolling
 * lists start over.
 */
import { ListFilter, Utensils } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { formatearCambio, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { Periodo } from '@/core/fechas/rangoDePeriodo.ts'
import { Cifras } from '@/reports/cifras/Cifras.tsx'
import { leerVentasDetalladas, type ProductoVendido } from '@/reports/cifras/leerVentasDetalladas.ts'
import { PeriodoDeReporte } from '@/reports/cifras/PeriodoDeReporte.tsx'
import { useDeLaSucursal } from '@/reports/cifras/useDeLaSucursal.ts'
import { soloElegidos } from '@/reports/productos/elegidos.ts'
import { leerCarta } from '@/reports/productos/leerCarta.ts'
import { SelectorProductos } from '@/reports/productos/SelectorProductos.tsx'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { GraficaBarras } from '@/ui/GraficaBarras.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

const PERIODOS: readonly OpcionDeSelector<Periodo>[] = [
  { valor: 'mes', etiqueta: 'Este mes' },
  { valor: 'hoy', etiqueta: 'Hoy' },
  { valor: '7', etiqueta: '7 días' },
  { valor: '30', etiqueta: '30 días' },
]

/** How much was sold of each dish, and what it brought at the prices of the menu. */
export default function VentasPorProducto() {
  // Kept here rather than in the selector, so that closing the panel does not lose the choice.
  const [elegidos, setElegidos] = useState<readonly string[]>([])
  const [eligiendo, setEligiendo] = useState(false)
  // Undefined until the menu is read. The sales don't wait for it; just the selector shows a
  // skeleton meanwhile.
  const carta = useLectura({ clave: ['reporte-carta'], leer: leerCarta }).datos
  const { datos, falla, rango, setRango, limites } = useDeLaSucursal({
    clave: 'reporte-productos',
    leer: (branchId, { primerDia, ultimoDia }) => leerVentasDetalladas(branchId, primerDia, ultimoDia),
  })
  // Whole dishes are passed on, not ids, because soloElegidos also matches sales by the dish's
  // name. Without a menu or a choice the list is empty, which there means all products. The result
  // is falsy just while there are no data: an empty array is truthy, so a period without sales
  // reaches Vendidos and its empty state instead of the skeleton.
  const vendidos =
    datos && soloElegidos(datos.productos, carta?.platillos.filter(({ id }) => elegidos.includes(id)) ?? [])
  // The discounts are one sum for everything that was read and can't be split by dish, so they go
  // in as 0 as soon as dishes are chosen, which also hides the note about them.
  return (
    <>
      <PeriodoDeReporte rango={rango} onRango={setRango} periodos={PERIODOS} meses={1} breve="Fechas">
        <Button variant="outline" aria-expanded={eligiendo} onClick={() => setEligiendo(!eligiendo)}>
          <ListFilter aria-hidden />
          Seleccionar Productos
          {elegidos.length > 0 && <Insignia tono="marca">{elegidos.length}</Insignia>}
        </Button>
      </PeriodoDeReporte>
      <AvisoDeLectura falla={falla} />
      {eligiendo &&
        (carta ? (
          <SelectorProductos carta={carta} elegidos={elegidos} onCambio={setElegidos} />
        ) : (
          <EsqueletoLista filas={3} />
        ))}
      {vendidos ? (
        <Vendidos
          // Another list begins at its top again.
          key={[limites?.primerDia, limites?.ultimoDia, ...elegidos].join()}
          productos={vendidos}
          descuentos={elegidos.length === 0 ? datos.descuentos : 0}
        />
      ) : (
        <EsqueletoLista />
      )}
    </>
  )
}

interface VendidosProps {
  /**
   * Names must be unique, as the detail list uses them as keys.
   */
  readonly productos: readonly ProductoVendido[]
  /**
   * A positive amount; 0 leaves the note out.
   */
  readonly descuentos: number
}

/**
 * Both reduces start at 0, so an empty list gives zeros in the figures, no chart, and the empty
 * state in place of the detail.
 */
function Vendidos({ productos, descuentos }: VendidosProps) {
  const unidades = productos.reduce((suma, { cantidad }) => suma + cantidad, 0)
  const ingresos = productos.reduce((suma, { importe }) => suma + importe, 0)
  // The bars and the detail list scroll apart from each other, so each has its own count of
  // visible rows. The fixed second argument is enough because the parent's key remounts the
  // component when the list changes.
  const barras = useHastaLaVista(productos, '', 'li')
  const lista = useHastaLaVista(productos, '', 'li')
  // With 1000 at list prices and discounts of 150, the note gives 150 as a deduction and 850 as
  // the real sale. The price per unit is derived, not read: 300 for 4 units shows 75, an average
  // if the price changed within the period. The end marker of the bars is asked for as an li, and
  // since the chart is no list, it gets a ul of its own, hidden from screen readers.
  return (
    <>
      <Cifras
        cifras={[
          { etiqueta: 'Productos', valor: productos.length },
          { etiqueta: 'Unidades', valor: unidades },
          {
            etiqueta: 'Ingresos a precio de lista',
            valor: formatearMoneda(ingresos),
            nota:
              descuentos > 0 &&
              `Descuentos y promociones ${formatearCambio(-descuentos)} · venta real de productos ${formatearMoneda(ingresos - descuentos)}`,
          },
        ]}
      />
      {productos.length > 0 && (
        <Seccion titulo="Ventas por Producto">
          {/* In a frame, because the list below would be out of reach under hundreds of bars. */}
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
          <div ref={mostrarQueSigue} tabIndex={0} className="max-h-120 min-h-50 overflow-y-auto">
            <GraficaBarras
              medida="Cantidad"
              escribir={(cantidad) => `${formatearNumero(cantidad)} unidades`}
              partes={barras.visibles.map(({ nombre, cantidad }) => ({ nombre, valor: cantidad }))}
            />
            <ul aria-hidden>{barras.fin}</ul>
          </div>
        </Seccion>
      )}
      <Seccion titulo="Detalle de Ventas">
        {productos.length === 0 ? (
          <EstadoVacio
            icono={Utensils}
            titulo="No hay ventas para los productos seleccionados en este período"
          />
        ) : (
          <ul className="divide-y text-sm tabular-nums">
            {lista.visibles.map(({ nombre, cantidad, importe }) => (
              <li key={nombre} className="flex items-center gap-3 py-2.5">
                <span className="min-w-0 flex-1">
                  {nombre}
                  <span className="block text-xs text-muted-foreground">
                    {formatearMoneda(importe / cantidad)} por unidad
                  </span>
                </span>
                <span className="text-muted-foreground">{formatearNumero(cantidad)} uds</span>
                <span className="min-w-20 text-right font-semibold">{formatearMoneda(importe)}</span>
              </li>
            ))}
            {lista.fin}
          </ul>
        )}
      </Seccion>
    </>
  )
}
