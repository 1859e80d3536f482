/*
 * Shows the card comparison for a chosen period. The period and today's date give dias,
 * useConciliacion reads the data for those days through leerConciliacionTarjeta, and Conciliada
 * turns the result into totals, the list of charges and the expenses without a charge. The period
 * is the one piece of state kept here; the bar above changes it, and the new render derives the
 * rest again.
 */
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { mesPedido } from '@/core/fechas/mesPedido.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { BarraConciliacion } from '@/finance/conciliacion/BarraConciliacion.tsx'
import { CargosDeTarjeta } from '@/finance/conciliacion/CargosDeTarjeta.tsx'
import {
  type ConciliacionDeTarjeta,
  leerConciliacionTarjeta,
  totalesDeTarjeta,
} from '@/finance/conciliacion/ConciliacionDeTarjeta.ts'
import { diaDeCobro, momentoBreve } from '@/finance/conciliacion/fechasDeCobros.ts'
import { diasDelPeriodo, mesesAnteriores, type PeriodoConciliado } from '@/finance/conciliacion/periodos.ts'
import { useConciliacion } from '@/finance/conciliacion/useConciliacion.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

/** The charges of the restaurant's own card, beside the expenses that people wrote down. */
export default function ConciliacionTarjeta() {
  // Taken once per render and shared by the list of months and the days of the period, so both
  // start from the same date.
  const hoy = fechaHoyEnZona()
  const meses = mesesAnteriores(hoy)
  // The month from mesPedido is accepted just when it is among the months on offer; otherwise the
  // page opens on 'mes'. The function form runs on the first render alone, so a later change in
  // mesPedido does not override what the person picked.
  const [periodo, setPeriodo] = useState<PeriodoConciliado>(
    () => meses.find((mes) => mes === mesPedido()) ?? 'mes',
  )
  const dias = diasDelPeriodo(periodo, hoy)
  // The three results are used independently below: the alert depends on falla and the figures on
  // datos, so both can be on screen together. The loading sign needs both to be missing, so a
  // failed first read leaves the error without a spinner.
  const { datos, falla, causa } = useConciliacion('tarjeta', dias, leerConciliacionTarjeta)
  return (
    <>
      <BarraConciliacion
        periodo={periodo}
        onPeriodo={setPeriodo}
        periodos={['mes', '7', ...meses]}
        dias={dias}
        que="cargos"
        accion="Actualizar"
        enCurso="Actualizando…"
        ultima={datos?.ultima_sync ? `Actualizado ${momentoBreve(datos.ultima_sync)}` : null}
      />
      {falla && (
        <p role="alert" className="text-sm text-destructive">
          {mensajeDeError(causa)}
        </p>
      )}
      {datos ? <Conciliada {...datos} /> : !falla && <Cargando />}
    </>
  )
}

/**
 * Is rendered once datos exists, with its fields spread as props, so the props object as a whole
 * is the ConciliacionDeTarjeta that totalesDeTarjeta takes.
 */
function Conciliada(datos: ConciliacionDeTarjeta) {
  const totales = totalesDeTarjeta(datos)
  const { cargos, gastos_sin_cargo } = datos
  // The two red tones follow counts, not amounts, so one unexplained charge is enough even if its
  // net cost is 0. The section for expenses without a charge disappears when there are none, while
  // its figure in the strip stays and shows zero.
  return (
    <>
      <StatStrip
        items={[
          {
            etiqueta: 'Cargado a la tarjeta',
            valor: formatearMoneda(totales.cargado),
            nota: `${totales.cargos} cargos`,
          },
          {
            etiqueta: 'Cuadra',
            valor: formatearMoneda(totales.cuadra),
            nota: `${totales.cuadran} con su gasto`,
          },
          {
            etiqueta: 'Sin gasto registrado',
            valor: formatearMoneda(totales.porRegistrar),
            nota: `${totales.sinGasto} por registrar`,
            tono: totales.sinGasto > 0 ? 'destructive' : undefined,
          },
          {
            etiqueta: 'Gastos sin cargo',
            valor: formatearMoneda(totales.sinCargo),
            nota: `${gastos_sin_cargo.length} dicen "tarjeta"`,
            tono: gastos_sin_cargo.length > 0 ? 'destructive' : undefined,
          },
        ]}
      />
      <CargosDeTarjeta cargos={cargos} />
      {gastos_sin_cargo.length > 0 && (
        <Seccion
          titulo="Gastos sin cargo en la tarjeta"
          descripcion={
            'Dicen "tarjeta", pero no aparecen en Mercado Pago. Revisa si se pagaron con otra tarjeta o en efectivo.'
          }
        >
          <ul className="divide-y text-sm">
            {gastos_sin_cargo.map(({ id, nombre, fecha, proveedor, monto }) => (
              <li key={id} className="flex items-center justify-between gap-3 py-2.5">
                <p className="min-w-0 wrap-anywhere">
                  {nombre}
                  <span className="block text-muted-foreground">
                    {[diaDeCobro(fecha), proveedor].filter(Boolean).join(' · ')}
                  </span>
                </p>
                <span className="font-semibold whitespace-nowrap tabular-nums">{formatearMoneda(monto)}</span>
              </li>
            ))}
          </ul>
        </Seccion>
      )}
    </>
  )
}
