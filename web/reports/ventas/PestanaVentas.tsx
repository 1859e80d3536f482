/*
 * Lays out the sales tab: period and filters on top, then the summary, other income, the accounts
 * and the deleted sales. The period, the filters, the open rows and the read data all live in the
 * `ventas` object given by the caller, and the controls here change them through its setters.
 * Totals are condensed once into a summary that feeds both the figures and the other income. The
 * method and origin filters narrow the list of accounts but not the summary above it. The one
 * piece of state kept here is the account waiting to be deleted.
 */
import { Receipt, Store } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { etiquetaRango } from '@/core/fechas/etiquetaRango.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useVariasSucursales } from '@/core/sucursal/useVariasSucursales.ts'
import type { VentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import { DialogoEliminarCuenta } from '@/inventory/cuentas/DialogoEliminarCuenta.tsx'
import { TitulosDeCuentas } from '@/inventory/cuentas/FilaCuenta.tsx'
import { PeriodoDeReporte } from '@/reports/cifras/PeriodoDeReporte.tsx'
import type { CuentaReporte } from '@/reports/ventas/CuentaReporte.ts'
import { FilaDelReporte } from '@/reports/ventas/FilaDelReporte.tsx'
import {
  filtrarCuentas,
  filtrosMetodo,
  filtrosOrigen,
  nombreDeFiltro,
} from '@/reports/ventas/filtrosDeCuentas.ts'
import { OtrosIngresos } from '@/reports/ventas/OtrosIngresos.tsx'
import { ResumenVentas } from '@/reports/ventas/ResumenVentas.tsx'
import { resumirVentas } from '@/reports/ventas/resumirVentas.ts'
import type { VentasReporte } from '@/reports/ventas/useVentasReporte.ts'
import { VentasEliminadas } from '@/reports/ventas/VentasEliminadas.tsx'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { Tabla } from '@/ui/Tabla.tsx'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

interface PestanaVentasProps {
  readonly ventas: VentasReporte
  /**
   * Receives an order's id, passed down unchanged to the rows.
   */
  readonly onVerEntrega: (pedido: string) => void
}

/** What was sold, how it was paid and where it came from; below, account by account. */
export function PestanaVentas({ ventas, onVerEntrega }: PestanaVentasProps) {
  const { branches, currentBranchId, loading } = useBranch()
  // Null as long as it is not known whether there are several branches; below, that differs from
  // false and holds back the content.
  const variasSucursales = useVariasSucursales()
  const { rango, dias, todas, totales } = ventas
  // Stays undefined until the totals are there, which the summary takes as still loading.
  const resumen = totales && resumirVentas(totales)
  // Other income waits for a chosen start, the days of the period, a current branch and the
  // summary, since it queries by the first three and adds to the last. With all branches in view
  // it gets null instead of the current branch's id, and the sales total covers the same branches.
  return (
    <div className="grid grid-cols-1 gap-5">
      <div className="flex flex-wrap justify-between gap-x-6 gap-y-3">
        <PeriodoDeReporte rango={rango} onRango={ventas.setRango}>
          {variasSucursales && (
            <Button
              disabled={loading}
              variant="outline"
              aria-pressed={todas}
              onClick={() => ventas.setConTodas(!todas)}
              className="aria-pressed:border-enfasis aria-pressed:text-enfasis"
            >
              <Store aria-hidden />
              {todas ? 'Viendo todas las sucursales' : 'Todas las sucursales'}
            </Button>
          )}
        </PeriodoDeReporte>
        <div className="grid w-full grid-cols-2 gap-2 sm:w-96">
          <Selector
            aria-label="Método de pago"
            placeholder="Método de pago"
            valor={ventas.metodo}
            onCambio={ventas.setMetodo}
            opciones={filtrosMetodo}
            className="text-sm"
          />
          <Selector
            aria-label="Origen"
            placeholder="Origen"
            valor={ventas.origen}
            onCambio={ventas.setOrigen}
            opciones={filtrosOrigen}
            className="text-sm"
          />
        </div>
      </div>
      {/* On a device's first visit the button above may still come, and take a line. */}
      {variasSucursales === null ? (
        <EsqueletoLista />
      ) : (
        <>
          <AvisoDeLectura falla={ventas.falla} />
          {todas && <PorSucursal sucursales={branches} totales={totales} />}
          <ResumenVentas periodo={etiquetaRango(rango)} resumen={resumen} />
          {rango.from && dias && currentBranchId && resumen && (
            <OtrosIngresos
              desde={dias.primerDia}
              hasta={dias.ultimoDia}
              branchId={todas ? null : currentBranchId}
              totalVentas={resumen.totalVentas}
            />
          )}
          <DetalleDeVentas ventas={ventas} onVerEntrega={onVerEntrega} />
          <VentasEliminadas ventas={ventas.eliminadas} todas={todas} />
        </>
      )}
    </div>
  )
}

/**
 * The branches need only an id and a name; undefined totals mean they are still being read.
 */
interface PorSucursalProps {
  readonly sucursales: readonly { readonly id: string; readonly name: string }[]
  readonly totales: VentasPeriodo | undefined
}

/**
 * Splits the period's sales by branch, with one figure per listed branch and one for sales whose
 * branch is not in the list.
 */
function PorSucursal({ sucursales, totales }: PorSucursalProps) {
  // Adds up `venta` over the daily rows whose branch passes the test. Without totals it yields 0,
  // which is why the markup checks `totales` itself before showing an amount.
  const sumar = (cuenta: (sucursal: string) => boolean) =>
    totales?.dias.filter(({ branch_id }) => cuenta(branch_id)).reduce((suma, { venta }) => suma + venta, 0) ??
    0
  // With A and B listed and rows of 100 for A, 50 for B and 30 for C, this is 30. Leaving it out
  // would make the branch figures add up to less than the 180 sold.
  const cerradas = sumar((sucursal) => !sucursales.some(({ id }) => id === sucursal))
  // An ellipsis stands for figures not read yet, so that they are not taken for zero sales. The
  // closed branches appear only when they sold something.
  return (
    <p className="flex flex-wrap gap-x-6 gap-y-1 rounded-xl border bg-card px-4 py-3 text-sm tabular-nums">
      {sucursales.map(({ id, name }) => (
        <span key={id}>
          {name}:{' '}
          <strong>
            {totales
              ? formatearMoneda(
                  sumar((sucursal) => sucursal === id),
                  'lista',
                )
              : '…'}
          </strong>
        </span>
      ))}
      {cerradas > 0 && (
        <span>
          Sucursales cerradas: <strong>{formatearMoneda(cerradas, 'lista')}</strong>
        </span>
      )}
    </p>
  )
}

/**
 * Lists the filtered accounts a stretch at a time and opens the deletion dialog for the one
 * chosen.
 */
function DetalleDeVentas({ ventas, onVerEntrega }: PestanaVentasProps) {
  // Others get `undefined` for `onEliminar` below, and with it no way to delete from the row.
  const esAdmin = useAuth().role === 'admin'
  // The account whose dialog is open, or null when none is. It holds the account itself, so the
  // dialog can count its orders for the warning.
  const [porEliminar, setPorEliminar] = useState<CuentaReporte | null>(null)
  const { metodo, origen, dias, todas } = ventas
  // Missing accounts are treated as an empty list here because the hook below has to run on each
  // render. The markup looks at `ventas.cuentas` again to tell loading from nothing found.
  const cuentas = filtrarCuentas(ventas.cuentas ?? [], metodo, origen)
  // Another list begins at its top again.
  const lista = [metodo, origen, dias?.primerDia, dias?.ultimoDia, todas].join(' ')
  // `visibles` is the part of the accounts to draw now, and `lista` identifies the list by its
  // filters, days and branches. A new filter that changes the list has to be part of that string
  // too. `fin` must stay after the last row, inside the table body.
  const { visibles, fin } = useHastaLaVista(cuentas, lista)
  // The badge in the title names the payment method alone, not the origin. In the dialog,
  // `onIntentado` has the sales read again, while `onCerrar` merely clears the chosen account.
  // Rows are opened by account key, so what is open survives a change of filter.
  return (
    <Seccion
      titulo={
        <>
          Detalle de Ventas
          {metodo !== 'todos' && (
            <Insignia className="capitalize">Filtrado: {nombreDeFiltro(metodo)}</Insignia>
          )}
        </>
      }
    >
      {!ventas.cuentas ? (
        <EsqueletoLista />
      ) : cuentas.length === 0 ? (
        <EstadoVacio
          icono={Receipt}
          titulo={
            metodo === 'todos'
              ? 'No hay ventas en el período seleccionado'
              : `No hay ventas con método "${metodo}" en el período seleccionado`
          }
        />
      ) : (
        <Tabla>
          <TitulosDeCuentas pago="Método de Pago" />
          <tbody>
            {visibles.map((cuenta) => (
              <FilaDelReporte
                key={cuenta.key}
                cuenta={cuenta}
                desplegada={ventas.desplegadas.has(cuenta.key)}
                onDesplegar={() => ventas.desplegar(cuenta.key)}
                onVerEntrega={onVerEntrega}
                onEliminar={esAdmin ? () => setPorEliminar(cuenta) : undefined}
              />
            ))}
            {fin}
          </tbody>
        </Tabla>
      )}
      {porEliminar && (
        <DialogoEliminarCuenta
          cuenta={porEliminar}
          advertencia={({ orders }) =>
            `Esta acción no se puede deshacer. Se eliminarán ${orders.length} pedido(s) y todos sus productos asociados.`
          }
          etiqueta="Motivo"
          ejemplo="Motivo (obligatorio): por ejemplo, cuenta de prueba o pedido duplicado"
          letras={5}
          prefijo="Eliminada desde Reportes: "
          siFalla="Error al eliminar la venta"
          onIntentado={ventas.recargar}
          onCerrar={() => setPorEliminar(null)}
        />
      )}
    </Seccion>
  )
}
