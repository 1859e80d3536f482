/*
 * Shows the signups of each week as bars or, at the press of a button, as a table. Both views get
 * the same weeks in the order they came and name them by the same short date, so they differ in
 * form and not in content.
 */
import { useState } from 'react'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import type { AltasDeSemana } from '@/platform/console/RespuestasPlataforma.ts'
import { SeccionPlataforma } from '@/platform/console/SeccionPlataforma.tsx'
import { Button } from '@/ui/Button.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

/** The week by its first day. At noon it is the same day in every time zone. */
const nombrar = (semana: string): string =>
  formatoDeFecha('es-MX', { day: 'numeric', month: 'short' }).format(new Date(`${semana}T12:00:00`))

export function AltasPorSemana({ semanas }: { readonly semanas: readonly AltasDeSemana[] }) {
  // Starts with the bars. The choice lives in this component and is lost when it is unmounted.
  const [enTabla, setEnTabla] = useState(false)
  return (
    <SeccionPlataforma
      titulo="Altas por semana (12 semanas)"
      accion={
        <Button variant="link" size="sm" className="-my-2 min-h-11 px-0" onClick={() => setEnTabla(!enTabla)}>
          {enTabla ? 'Ver gráfica' : 'Ver tabla'}
        </Button>
      }
    >
      {enTabla ? <TablaDeSemanas semanas={semanas} /> : <BarrasDeSemanas semanas={semanas} />}
    </SeccionPlataforma>
  )
}

/**
 * Scales the bars to the busiest week. To a screen reader the whole chart is one image, whose
 * label spells out every week with its number, because the figures over the bars appear on hover
 * alone.
 */
function BarrasDeSemanas({ semanas }: { readonly semanas: readonly AltasDeSemana[] }) {
  // The 1 keeps the division sound when no week has signups, and gives a maximum when there are no
  // weeks. With 3, 0 and 12 signups it is 12, and the bars stand at 25%, 0% and 100%; any week
  // above zero gets at least 2 pixels.
  const mayor = Math.max(1, ...semanas.map(({ altas }) => altas))
  // Both are undefined for an empty list, and the labels under the chart then stay blank.
  const [primera, ultima] = [semanas[0], semanas.at(-1)]
  return (
    <div
      role="img"
      aria-label={`Altas por semana: ${semanas.map(({ semana, altas }) => `${nombrar(semana)} ${altas}`).join(', ')}`}
    >
      <div className="flex h-40 border-b pt-8">
        {semanas.map(({ semana, altas }) => (
          <div key={semana} className="group relative flex grow basis-0 items-end px-0.5 sm:px-1">
            <div
              className="w-full rounded-t bg-primary/70 forced-color-adjust-none transition-colors group-hover:bg-primary"
              style={{ height: `${(altas / mayor) * 100}%`, minHeight: altas > 0 ? 2 : 0 }}
            />
            <span className="pointer-events-none absolute -top-8 left-1/2 z-10 hidden -translate-x-1/2 rounded-md bg-foreground px-2 py-1 text-xs whitespace-nowrap text-background group-first:left-0 group-first:translate-x-0 group-last:right-0 group-last:left-auto group-last:translate-x-0 group-hover:block">
              {nombrar(semana)}: {altas}
            </span>
          </div>
        ))}
      </div>
      <div className="flex justify-between pt-1.5 text-xs text-muted-foreground">
        <span>{primera && nombrar(primera.semana)}</span>
        <span>{ultima && nombrar(ultima.semana)}</span>
      </div>
    </div>
  )
}

/**
 * The same figures as text, one row a week, for whoever wants to read them without hovering.
 */
function TablaDeSemanas({ semanas }: { readonly semanas: readonly AltasDeSemana[] }) {
  return (
    <Tabla>
      <thead>
        <tr>
          <CeldaTitulo>Semana del</CeldaTitulo>
          <CeldaTitulo className="text-right">Altas</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {semanas.map(({ semana, altas }) => (
          <Fila key={semana}>
            <Celda>{nombrar(semana)}</Celda>
            <Celda className="text-right">{altas}</Celda>
          </Fila>
        ))}
      </tbody>
    </Tabla>
  )
}
