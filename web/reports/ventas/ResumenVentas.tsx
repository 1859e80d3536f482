/*
 * Shows the period's key figures and, below them, how sales were paid and where they came from.
 * All numbers come from one summary object; while it is undefined, the figures get no value and
 * the two sections show placeholders. The parts below are therefore rendered with a complete
 * summary and need no loading state of their own. Percentages are worked out here from the
 * amounts, since the summary is used for its sums.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { COLOR_OTRO_METODO, coloresMetodoPago } from '@/payments/coloresMetodoPago.ts'
import { Cifras } from '@/reports/cifras/Cifras.tsx'
import { porcentajeDe } from '@/reports/cifras/porcentajeDe.ts'
import type { ResumenDeVentas } from '@/reports/ventas/resumirVentas.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

interface ResumenVentasProps {
  /**
   * Text ready for display, not a date.
   */
  readonly periodo: string
  /** Undefined while it is being read. */
  readonly resumen: ResumenDeVentas | undefined
}

export function ResumenVentas({ periodo, resumen }: ResumenVentasProps) {
  // Returns undefined without a summary, leaving it to Cifras to show a figure that has no value
  // yet.
  const cifra = (cual: 'totalVentas' | 'ticketPromedio' | 'envios') =>
    resumen && formatearMoneda(resumen[cual], 'lista')
  // The first note is built from optional pieces, and `filter(Boolean)` drops those that are
  // undefined, false or empty before joining. With nothing left to collect it reads as the period
  // and "sin propinas" alone; otherwise the open amount comes first. The number of accounts counts
  // closed and open ones: 12 and 3 give 15.
  return (
    <>
      <Cifras
        cifras={[
          {
            etiqueta: 'Total ventas',
            valor: cifra('totalVentas'),
            nota: [
              resumen &&
                resumen.ventaAbierta > 0 &&
                `+ ${formatearMoneda(resumen.ventaAbierta, 'lista')} por cobrar`,
              periodo,
              'sin propinas',
            ]
              .filter(Boolean)
              .join(' · '),
          },
          {
            etiqueta: 'Cuentas',
            valor: resumen && resumen.cuentasCerradas + resumen.cuentasAbiertas,
            nota: resumen ? notaDeCuentas(resumen) : '…',
          },
          { etiqueta: 'Ticket promedio', valor: cifra('ticketPromedio') },
          { etiqueta: 'Envíos cobrados', valor: cifra('envios'), nota: 'Incluido en el total' },
        ]}
      />
      <div className="grid items-start gap-5 lg:grid-cols-2">
        <Seccion titulo="Cómo pagaron">
          {resumen ? <ComoPagaron {...resumen} /> : <Esqueleto className="h-32" />}
        </Seccion>
        <Seccion titulo="De dónde vino">
          {resumen ? <DeDondeVino {...resumen} /> : <Esqueleto className="h-32" />}
        </Seccion>
      </div>
    </>
  )
}

function notaDeCuentas({ cuentasAbiertas, ventaAbierta }: ResumenDeVentas): string {
  // With no open account there is no amount to name, so the count and the sum are left out.
  if (cuentasAbiertas === 0) return 'Todas cerradas'
  return `${cuantos(cuentasAbiertas, 'abierta')} · ${formatearMoneda(ventaAbierta, 'lista')}`
}

/**
 * Methods with money taken in get a bar each, those without are gathered in one sentence, and tips
 * stand apart because they are not sales.
 */
function ComoPagaron({ metodos, propinas, propinasDetalle }: ResumenDeVentas) {
  // Zero and negative amounts are left out, then the largest comes first. `toSorted` works on a
  // copy, so the summary's own order is untouched.
  const cobrados = metodos.filter(({ monto }) => monto > 0).toSorted((uno, otro) => otro.monto - uno.monto)
  // `otros` is never named among the methods without payments.
  const sinCobros = metodos.filter(({ metodo, monto }) => metodo !== 'otros' && monto <= 0)
  // The sum of the listed methods alone, so the shares refer to what is on display. Amounts of 600
  // and 400 are measured against 1000, whatever a method left out may hold.
  const total = cobrados.reduce((suma, { monto }) => suma + monto, 0)
  // The sentence on methods without payments needs at least one method that did have some;
  // otherwise the message for an empty period says it already.
  return (
    <div className="grid gap-4 text-sm">
      {cobrados.length === 0 ? (
        <p className="text-muted-foreground">Sin cuentas cobradas en este periodo.</p>
      ) : (
        <ul className="grid gap-3">
          {cobrados.map(({ metodo, etiqueta, monto }) => {
            // The text shows the share as it is, but the bar gets at least 1, so a method with a
            // tiny share still has a visible trace.
            const parte = porcentajeDe(monto, total)
            return (
              <li key={metodo} className="grid gap-1.5">
                <span className="flex items-baseline gap-2 tabular-nums max-[17rem]:flex-wrap">
                  <span className="mr-auto">{etiqueta}</span>
                  <span className="font-semibold">{formatearMoneda(monto, 'lista')}</span>
                  <span className="min-w-10 text-right text-muted-foreground">{parte}%</span>
                </span>
                <BarraAvance
                  valor={Math.max(parte, 1)}
                  color={coloresMetodoPago[metodo] ?? COLOR_OTRO_METODO}
                />
              </li>
            )
          })}
        </ul>
      )}
      {cobrados.length > 0 && sinCobros.length > 0 && (
        <p className="text-muted-foreground">
          Sin cobros en {unirConY(sinCobros.map(({ etiqueta }) => etiqueta.toLowerCase()))}.
        </p>
      )}
      {propinas > 0 && (
        <p className="border-t pt-3 text-muted-foreground">
          Propinas cobradas aparte (no son venta): {formatearMoneda(propinas, 'lista')}
          {propinasDetalle
            .filter(({ monto }) => monto > 0)
            .map(({ etiqueta, monto }) => ` · ${etiqueta} ${formatearMoneda(monto, 'lista')}`)}
        </p>
      )}
    </div>
  )
}

/**
 * Draws branch and web sales as one divided bar with a legend of amounts beneath.
 */
function DeDondeVino({ local, web }: ResumenDeVentas) {
  // Also keeps a total of zero from being divided by below.
  if (local + web <= 0) return <p className="text-sm text-muted-foreground">Sin ventas en este periodo.</p>
  // Only the branch share is calculated; the web gets what remains up to 100. With 67 for the
  // branch the web has 33, and separate rounding cannot make the two add up to 99 or 101.
  const parteLocal = porcentajeDe(local, local + web)
  const origenes = [
    { etiqueta: 'Sucursal', monto: local, parte: parteLocal, color: 'var(--grafica-1)' },
    { etiqueta: 'Sitio web', monto: web, parte: 100 - parteLocal, color: 'var(--grafica-2)' },
  ]
  // An origin without sales gets no segment but keeps its line in the legend. A segment below 10
  // percent carries no number, as the label would not fit, and `min-w-1` keeps it from vanishing.
  return (
    <div className="grid gap-4 text-sm">
      {/* The figures stand below as text. */}
      <div
        aria-hidden
        className="flex h-8 gap-0.5 overflow-hidden rounded-lg text-xs font-semibold forced-color-adjust-none"
      >
        {origenes
          .filter(({ monto }) => monto > 0)
          .map(({ etiqueta, parte, color }) => (
            <span
              key={etiqueta}
              className="flex min-w-1 overflow-hidden"
              style={{ width: `${parte}%`, background: color }}
            >
              {parte >= 10 && (
                <span className="m-auto rounded-full bg-card px-2 py-0.5 text-card-foreground">{parte}%</span>
              )}
            </span>
          ))}
      </div>
      <ul className="grid gap-2">
        {origenes.map(({ etiqueta, monto, color }) => (
          <li key={etiqueta} className="flex items-center gap-2.5 tabular-nums">
            <span aria-hidden className="size-3 rounded-full" style={{ background: color }} />
            <span className="mr-auto">{etiqueta}</span>
            <span className="font-semibold">{formatearMoneda(monto, 'lista')}</span>
          </li>
        ))}
      </ul>
    </div>
  )
}
