import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { leerPuntoEquilibrio } from '@/reports/panel/equilibrio.ts'
import { type DiaDeSucursal, useDelDia } from '@/reports/panel/useDelDia.ts'
import { useVentasHoy } from '@/reports/panel/VentasHoy.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** How far today's sales are from covering the day's costs. Without a figure to reach there is no card. */
export function TarjetaEquilibrio(dia: DiaDeSucursal) {
  const { datos: meta = null } = useDelDia('inicio-equilibrio', dia, leerPuntoEquilibrio)
  const { datos: ventas } = useVentasHoy(dia)
  if (meta === null || !ventas) return null
  const { venta } = ventas
  return (
    <Tarjeta className="grid gap-2.5">
      <div className="flex flex-wrap items-baseline justify-between gap-x-4">
        <h2 className="text-sm text-muted-foreground">Punto de equilibrio del día</h2>
        <p className="font-semibold tabular-nums">
          {venta >= meta ? (
            <span className="text-success">
              Cubierto: {formatearMoneda(venta, 'lista')} de {formatearMoneda(meta, 'lista')}
            </span>
          ) : (
            `Faltan ${formatearMoneda(meta - venta, 'lista')} para llegar a ${formatearMoneda(meta, 'lista')}`
          )}
        </p>
      </div>
      <BarraAvance aria-label="Avance hacia el punto de equilibrio" valor={(venta / meta) * 100} />
      <p className="text-sm text-muted-foreground">
        Lo que hay que vender para cubrir insumos, comisiones, nómina, renta y servicios.
      </p>
    </Tarjeta>
  )
}
