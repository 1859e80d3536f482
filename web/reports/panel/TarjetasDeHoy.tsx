import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { TarjetaCifra } from '@/reports/panel/TarjetaCifra.tsx'
import type { DiaDeSucursal } from '@/reports/panel/useDelDia.ts'
import { useVentasHoy, type VentasHoy } from '@/reports/panel/VentasHoy.ts'

export function TarjetaVentasHoy(dia: DiaDeSucursal) {
  const { datos, falla } = useVentasHoy(dia)
  return (
    <TarjetaCifra
      titulo="Ventas de hoy"
      a="/pos/reportes"
      cifra={datos ? formatearMoneda(datos.venta, 'lista') : null}
      junto={
        // What the comparison below counts as well.
        datos &&
        datos.porCobrar > 0 &&
        datos.ventaSemanaPasada > 0 && (
          <span className="text-sm text-muted-foreground tabular-nums">
            + {formatearMoneda(datos.porCobrar, 'lista')} por cobrar
          </span>
        )
      }
    >
      {datos ? <Comparacion ventas={datos} hoy={dia.hoy} /> : <SinCifra fallo={falla} />}
    </TarjetaCifra>
  )
}

export function TarjetaCuentasHoy(dia: DiaDeSucursal) {
  const { datos, falla } = useVentasHoy(dia)
  const { cuentas = 0, ticket = 0, cuentasAbiertas = 0, porCobrar = 0 } = datos ?? {}
  return (
    <TarjetaCifra
      titulo="Cuentas cobradas hoy"
      a="/pos/mesas"
      cifra={datos ? String(cuentas) : null}
      junto={
        datos && (
          <span className="text-sm text-muted-foreground tabular-nums">
            ticket {formatearMoneda(ticket, 'lista')}
          </span>
        )
      }
    >
      {datos ? (
        <p className="tabular-nums">
          {cuentasAbiertas > 0
            ? `${cuantos(cuentasAbiertas, 'abierta')} · ${formatearMoneda(porCobrar, 'lista')} por cobrar`
            : 'Sin cuentas abiertas'}
        </p>
      ) : (
        <SinCifra fallo={falla} />
      )}
    </TarjetaCifra>
  )
}

/** Keeps the line's place until there is something to say. */
function SinCifra({ fallo }: { readonly fallo: boolean }) {
  return <p>{fallo ? 'No se pudieron leer las ventas' : '\u00a0'}</p>
}

function Comparacion({
  ventas: { venta, porCobrar, ventaSemanaPasada },
  hoy,
}: {
  ventas: VentasHoy
  hoy: string
}) {
  // The same weekday as today, by the date alone.
  const dia = formatoDeFecha('es-MX', { weekday: 'long' }).format(fechaDeTexto(hoy))
  if (ventaSemanaPasada <= 0) return <p>Sin ventas el {dia} pasado a esta hora</p>
  // Last week's tables have paid long ago; today's are still eating.
  const cambio = Math.round(((venta + porCobrar - ventaSemanaPasada) / ventaSemanaPasada) * 100)
  return (
    <p className={cambio >= 0 ? 'text-success' : 'text-destructive'}>
      {cambio >= 0 && '+'}
      {cambio} % vs. el {dia} pasado a esta hora
    </p>
  )
}
