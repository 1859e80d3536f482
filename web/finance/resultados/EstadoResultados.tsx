/*
 * Shows the income statement of the current branch, or of all branches together, for a period that
 * the user picks. The two dates and the branch switch are the only state; they decide which
 * branches are read and form the key under which `useLibro` reads them. What comes back goes to
 * `Cifras`, which derives the headline figures, the warning about what is lacking, the table by
 * branch and the detailed lines from the same total. An error is shown above the figures and does
 * not hide them if there are any, while the loading text needs both to be absent.
 */
import { Building2, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { SinSucursal } from '@/finance/libros/SinSucursal.tsx'
import { useLibro } from '@/finance/libros/useLibro.ts'
import { cifrasDeResultados, DIFERENCIA_VISIBLE } from '@/finance/resultados/cifrasDeResultados.ts'
import { diasDeOperacion } from '@/finance/resultados/diasDeOperacion.ts'
import { LineaResultado } from '@/finance/resultados/LineaResultado.tsx'
import { leerResultados, type ResultadosDeSucursales } from '@/finance/resultados/leerResultados.ts'
import { lineasDeResultados } from '@/finance/resultados/lineasDeResultados.ts'
import { ResultadosPorSucursal } from '@/finance/resultados/ResultadosPorSucursal.tsx'
import { textoDeLoQueFalta, textoDelPeriodo } from '@/finance/resultados/textosDeResultados.ts'
import { conLasCerradas } from '@/finance/ventas/conLasCerradas.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Importes } from '@/ui/Importes.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Seccion } from '@/ui/Seccion.tsx'

/** What the branch, or all of them together, earned in a period. */
export default function EstadoResultados() {
  const { currentBranchId, branches } = useBranch()
  const hoy = fechaHoyEnZona()
  // Relies on `YYYY-MM-DD`: `2026-12-09` is cut to `2026-12` and becomes `2026-12-01`.
  const inicioDeMes = `${hoy.slice(0, 7)}-01`
  // Null: from the first expense on.
  const [desde, setDesde] = useState<string | null>(inicioDeMes)
  // The initial value counts on the first render only. Later renders compute `hoy` anew, but the
  // period moves only when a field or a button sets it.
  const [hasta, setHasta] = useState(hoy)
  const [todas, setTodas] = useState(false)

  // `todas` can stay true when the list shrinks to one branch. Its button is gone by then, so the
  // length is checked here too and the page falls back to the current branch.
  const deVarias = todas && branches.length > 1
  const sucursales = deVarias ? branches : branches.filter(({ id }) => id === currentBranchId)
  // The key needs no `todas`: the view of several branches has at least two ids, that of a single
  // one has one at most. Anything else that comes to influence the reading has to be added to the
  // key.
  const { datos, falla, causa } = useLibro({
    clave: ['resultados', sucursales.map(({ id }) => id), desde, hasta],
    // `conLasCerradas` is awaited inside the reading, so what it returns is not part of the key,
    // and a single branch does without it.
    leer: async () => leerResultados(deVarias ? await conLasCerradas(sucursales) : sucursales, desde, hasta),
  })

  // This return has to stay below the hooks, since React needs them called in the same order on
  // every render, also while no branch is chosen.
  if (!currentBranchId) return <SinSucursal />
  // While `desde` is null, the first field shows the day on which the results themselves begin,
  // and is empty until they arrive. Emptying the field sets null again, which asks for the period
  // from the first expense on.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-end gap-2">
        <Campo etiqueta="Desde" className="max-sm:min-w-36 max-sm:flex-1">
          <EntradaFecha
            valor={desde ?? datos?.total.desde ?? ''}
            onCambio={(fecha) => setDesde(fecha || null)}
          />
        </Campo>
        <Campo etiqueta="Hasta" className="max-sm:min-w-36 max-sm:flex-1">
          {/* There is always a last day: an emptied field keeps the one before. */}
          <EntradaFecha valor={hasta} onCambio={(fecha) => fecha && setHasta(fecha)} />
        </Campo>
        {/* On a phone what is chosen at one press stands in one row, which scrolls. */}
        <div
          ref={mostrarQueSigue}
          className="flex gap-2 max-sm:-mx-4 max-sm:w-screen max-sm:overflow-x-auto max-sm:px-4 max-sm:[scrollbar-width:none] sm:contents"
        >
          <Button
            variant="outline"
            onClick={() => {
              // The period ends yesterday, so today, still under way, does not weigh on the daily
              // averages. React batches both changes into one render, so no reading starts with
              // just one of them.
              setDesde(null)
              setHasta(masDias(hoy, -1))
            }}
          >
            Desde el primer gasto
          </Button>
          <Button
            variant="outline"
            onClick={() => {
              // Takes `hoy` from the latest render, so a page left open overnight moves on to the
              // new day, or the new month, once it has rendered again.
              setDesde(inicioDeMes)
              setHasta(hoy)
            }}
          >
            Este mes
          </Button>
          {branches.length > 1 && (
            <Button
              variant={todas ? 'default' : 'outline'}
              aria-pressed={todas}
              onClick={() => setTodas(!todas)}
            >
              <Building2 aria-hidden />
              {todas ? 'Viendo todas las sucursales' : 'Todas las sucursales'}
            </Button>
          )}
        </div>
      </div>
      {falla && (
        <p role="alert" className="text-destructive">
          {mensajeDeError(causa)}
        </p>
      )}
      {datos ? (
        <Cifras {...datos} deVarias={deVarias} conDesde={desde !== null} />
      ) : (
        !falla && <Cargando>Calculando…</Cargando>
      )}
    </div>
  )
}

interface CifrasProps extends ResultadosDeSucursales {
  readonly deVarias: boolean
  /**
   * False when the period was left to start with the first expense. `total.desde` cannot tell this
   * apart, because it is a date in both cases.
   */
  readonly conDesde: boolean
}

function Cifras({ total, porSucursal, inicio, deVarias, conDesde }: CifrasProps) {
  // The averages and the 30 day projection divide by this number and not by `total.dias`; the
  // profit and the margin do not depend on it.
  const deOperacion = diasDeOperacion(total.desde, total.hasta, inicio, total.dias)
  // For sales of 100,000, a net profit of 30,000 and payroll of 10,000 paid where 12,000 was due,
  // the estimated profit is 28,000, the margin 28 % and the costs 72,000. Over 10 days that
  // projects to 84,000. The 2000 unpaid exceed `DIFERENCIA_VISIBLE`, so the note at the foot also
  // gives the 30,000.
  const cifras = cifrasDeResultados(total, deOperacion)
  const falta = textoDeLoQueFalta(total)
  // Each line's key joins its label and `fuerte`, so two lines may share a label only if one of
  // them is a sum and the other is not.
  return (
    <>
      <p className="text-sm text-pretty text-muted-foreground">
        {textoDelPeriodo(total, { deOperacion, inicio, conDesde })}
      </p>
      <StatStrip
        items={[
          {
            etiqueta: 'Venta',
            valor: formatearMoneda(total.venta),
            nota: `${formatearNumero(total.cuentas)} ${total.cuentas === 1 ? 'cuenta' : 'cuentas'} · ${formatearMoneda(cifras.ventaAlDia)} al día`,
          },
          {
            etiqueta: 'Gastos y costos',
            valor: formatearMoneda(cifras.costos),
            nota: 'Insumos, nómina y fijos del periodo, comisiones',
          },
          {
            etiqueta: 'Ganancia estimada',
            valor: formatearMoneda(cifras.ganancia),
            nota: `Margen ${cifras.margen} % · ${formatearMoneda(cifras.gananciaAlDia)} al día`,
            tono: cifras.ganancia < 0 ? 'destructive' : 'success',
          },
          {
            etiqueta: 'Proyección a 30 días',
            valor: formatearMoneda(cifras.gananciaProyectada),
            nota: `Venta ${formatearMoneda(cifras.ventaProyectada)} al mismo ritmo`,
          },
        ]}
      />
      {falta && (
        <p className="flex gap-3 rounded-xl border border-warning/40 bg-warning/8 p-4 text-sm text-pretty">
          <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0 text-warning" />
          {falta}
        </p>
      )}
      {deVarias && <ResultadosPorSucursal filas={porSucursal} />}
      <Seccion titulo={`Estado de resultados${deVarias ? ' · todas las sucursales' : ''}`}>
        <Importes className="max-w-2xl">
          {lineasDeResultados(total).map((linea) => (
            <LineaResultado key={`${linea.etiqueta}${linea.fuerte}`} {...linea} />
          ))}
        </Importes>
        {cifras.sinPagar > DIFERENCIA_VISIBLE && (
          <p className="flex max-w-2xl justify-between gap-3 text-xs text-muted-foreground">
            Con solo lo pagado (sin la nómina y fijos sin registrar)
            <span className="tabular-nums">{formatearMoneda(total.utilidad_neta)}</span>
          </p>
        )}
      </Seccion>
    </>
  )
}
