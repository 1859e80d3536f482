/*
 * Draws one partner's card from the stored totals and from the return worked out by
 * `rendimientoDeSocio`.
 */
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { Socio } from '@/finance/inversionista/PanelInversionista.ts'
import { rendimientoDeSocio } from '@/finance/inversionista/rendimientoDeSocio.ts'
import { diaMesYAno } from '@/finance/libros/fechasDeLibros.ts'
import { Importe, Importes } from '@/ui/Importes.tsx'

interface TarjetaSocioProps {
  readonly socio: Socio
  /** What everybody together put into the branch. */
  readonly totalSucursal: number
  /** What a month brings the branch at the present pace. */
  readonly alMes: number
}

/** What a partner put in, what came of it, and when the rest comes back. */
export function TarjetaSocio({ socio, totalSucursal, alMes }: TarjetaSocioProps) {
  // What is not yet paid out is the difference of the last two, and turns negative where payouts
  // exceed the profit: 100,000 less 120,000 shows −20,000.
  const { nombre, porcentaje, desde, utilidad_acumulada, repartos } = socio
  // `inversion` is taken from here and not from `socio`, where it may be 0: a 25 % partner of a
  // 1,000,000 branch then counts with 250,000. A null `roi` is drawn as a dash, and 99.9996 as
  // 100.0 %.
  const { inversion, roi, recuperacion } = rendimientoDeSocio(socio, totalSucursal, alMes)
  return (
    <article className="grid content-start gap-3 rounded-xl border p-4">
      <div>
        <h3 className="font-semibold">
          {nombre} · {porcentaje} %
        </h3>
        <p className="text-sm text-muted-foreground">Socio desde {diaMesYAno(desde)}</p>
      </div>
      <Importes>
        <Importe nombre="Inversión" monto={formatearImporte(inversion)} />
        <Importe nombre="Utilidad acumulada (su parte)" monto={formatearImporte(utilidad_acumulada)} />
        <Importe nombre="Repartos recibidos" monto={formatearImporte(repartos)} />
        <Importe nombre="Utilidad no repartida" monto={formatearImporte(utilidad_acumulada - repartos)} />
        <Importe destacado nombre="Rendimiento (ROI)" monto={roi === null ? '—' : `${roi.toFixed(1)} %`} />
      </Importes>
      <p className="text-sm text-pretty text-muted-foreground">{recuperacion}</p>
    </article>
  )
}
