/*
 * Lays out an investor's month for one branch: headline figures, results, cash flow, the last
 * months as a chart, sales by channel and a card for each partner. Everything comes from the one
 * `panel` object; helpers turn it into lines and sentences before the markup starts, and nothing
 * is fetched or stored here. Several parts appear only if there is something to say, such as the
 * note on completeness, the channels and the change since the close.
 */
import { Lock, TriangleAlert } from 'lucide-react'
import { formatearEje, formatearImporte, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreDeMes } from '@/core/fechas/meses.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { textoDelCambio } from '@/finance/inversion/cambioDesdeCierre.ts'
import type { PanelInversionista } from '@/finance/inversionista/PanelInversionista.ts'
import { utilidadMensual } from '@/finance/inversionista/rendimientoDeSocio.ts'
import { TarjetaSocio } from '@/finance/inversionista/TarjetaSocio.tsx'
import {
  flujoDelMes,
  lineasDelMes,
  textoDeConfianza,
  textoSinGastos,
} from '@/finance/inversionista/textosDelPanel.ts'
import { mesBreve } from '@/finance/libros/fechasDeLibros.ts'
import { LineaResultado } from '@/finance/resultados/LineaResultado.tsx'
import { Grafica } from '@/ui/Grafica.tsx'
import { Importes } from '@/ui/Importes.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface CifrasDeInversionProps {
  readonly panel: PanelInversionista
  /**
   * Adds the day count to the badge of an open month, and tells `utilidadMensual` whether the
   * month is still running and may be projected from its elapsed days.
   */
  readonly esMesActual: boolean
}

export function CifrasDeInversion({ panel, esMesActual }: CifrasDeInversionProps) {
  // `mes` is here the month's results, not its date; the date is `panel.mes`, which is cut to its
  // first ten characters before it is named, so that a time after the day would do no harm.
  const { resultados: mes, cerrado, inversion, serie } = panel
  // Carries both the net figure for the strip and the lines for the cash flow section, so the two
  // cannot disagree.
  const flujo = flujoDelMes(mes.flujo)
  // Empty or null hides the whole warning box, not just its text.
  const falta = textoDeConfianza(mes)
  // Zero counts as success. Only the net profit uses this; the cash flow tile gets a tone when it
  // is negative and otherwise none at all, since spreading `false` adds no field.
  const tono = (monto: number) => (monto < 0 ? 'destructive' : 'success')
  // Largest channel first. Its share is worked out further down against the month's sales: 500 of
  // 2,000 gives 25 %. Without sales it is 0 %, which avoids dividing by zero. Shares are rounded
  // one by one, so three equal channels show 33 % each and add up to 99 %.
  const canales = Object.entries(mes.canales).toSorted(([, uno], [, otro]) => otro - uno)
  // This is the whole branch's monthly profit, worked out once and given to the partner cards,
  // where it is reduced to the partner's own part. Passing a partner's part here would apply the
  // percentage twice.
  const alMes = utilidadMensual(panel, esMesActual)
  // Shown below the partners even if there are none, because it stands outside that choice.
  const sinGastos = textoSinGastos(inversion)
  // An empty list is handled in two ways: without channels their section disappears, while the
  // section on the investment stays and says that no shares are registered. The remark under the
  // chart needs just one month without expenses in the series.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <p className="font-medium">
          {panel.sucursal} · {nombreDeMes(panel.mes.slice(0, 10))}
        </p>
        {cerrado ? (
          <Insignia tono="exito">
            <Lock aria-hidden />
            Mes cerrado
          </Insignia>
        ) : (
          <Insignia tono="alerta">
            Preliminar · en vivo
            {esMesActual && ` (día ${mes.dias_transcurridos} de ${mes.dias_mes})`}
          </Insignia>
        )}
        {panel.cambio && (
          <p className="text-sm text-pretty text-muted-foreground">{textoDelCambio(panel.cambio)}</p>
        )}
      </div>
      <StatStrip
        items={[
          {
            etiqueta: 'Venta',
            valor: formatearImporte(mes.venta),
            nota: `${mes.cuentas} cuentas · ticket ${formatearImporte(mes.ticket)}`,
          },
          {
            etiqueta: 'Utilidad neta',
            valor: formatearImporte(mes.utilidad_neta),
            nota: `Margen ${mes.margen} %`,
            tono: tono(mes.utilidad_neta),
          },
          {
            etiqueta: 'Flujo estimado del mes',
            valor: formatearImporte(flujo.neto),
            nota: 'Entradas − salidas − repartos',
            ...(flujo.neto < 0 && { tono: 'destructive' }),
          },
          {
            etiqueta: 'Utilidad bruta',
            valor: formatearImporte(mes.utilidad_bruta),
            nota: 'Después de insumos',
          },
        ]}
      />
      {falta && (
        <div className="flex gap-3 rounded-xl border border-warning/40 bg-warning/8 p-4 text-sm">
          <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0 text-warning" />
          <div>
            <h2 className="font-sans font-medium">Qué tan completos son estos números</h2>
            <p className="text-pretty">{falta}</p>
          </div>
        </div>
      )}
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <Seccion titulo="Estado de resultados">
          <Importes>
            {lineasDelMes(mes).map((linea) => (
              <LineaResultado key={linea.etiqueta} {...linea} />
            ))}
          </Importes>
        </Seccion>
        <Seccion titulo="Flujo de caja">
          <div className="grid gap-2">
            <h3 className="text-sm font-medium">Entradas</h3>
            <Importes>
              {flujo.entradas.map((linea) => (
                <LineaResultado key={linea.etiqueta} {...linea} />
              ))}
            </Importes>
            <h3 className="mt-2 text-sm font-medium">Salidas</h3>
            <Importes>
              {flujo.salidas.map((linea) => (
                <LineaResultado key={linea.etiqueta} {...linea} />
              ))}
            </Importes>
          </div>
        </Seccion>
      </div>
      <Tarjeta className="grid gap-3 max-sm:border-0 max-sm:bg-transparent max-sm:p-0">
        <Grafica
          titulo="Últimos 12 meses"
          forma="columnas"
          eje="Mes"
          series={[{ nombre: 'Venta' }, { nombre: 'Utilidad' }]}
          puntos={serie.map(({ mes: fecha, venta, utilidad_neta }) => ({
            etiqueta: mesBreve(fecha),
            valores: [venta, utilidad_neta],
          }))}
          escribir={formatearImporte}
          escribirEje={formatearEje}
        />
        {serie.some(({ sin_gastos }) => sin_gastos) && (
          <p className="text-sm text-muted-foreground">
            Los meses sin gastos capturados muestran una utilidad mayor a la real.
          </p>
        )}
      </Tarjeta>
      {canales.length > 0 && (
        <Seccion titulo="Venta por canal">
          <StatStrip
            items={canales.map(([canal, venta]) => ({
              etiqueta: conMayuscula(canal),
              valor: formatearMoneda(venta),
              nota: `${mes.venta > 0 ? Math.round((venta / mes.venta) * 100) : 0} %`,
            }))}
          />
        </Seccion>
      )}
      <Seccion titulo="Rendimiento de la inversión">
        {inversion.socios.length === 0 ? (
          <p className="text-sm text-muted-foreground">Sin participaciones registradas en esta sucursal.</p>
        ) : (
          <div className="grid gap-4 @2xl:grid-cols-2">
            {inversion.socios.map((socio) => (
              <TarjetaSocio
                key={socio.user_id}
                socio={socio}
                totalSucursal={inversion.total_sucursal}
                alMes={alMes}
              />
            ))}
          </div>
        )}
        {sinGastos && <p className="text-sm text-warning">{sinGastos}</p>}
      </Seccion>
    </div>
  )
}
