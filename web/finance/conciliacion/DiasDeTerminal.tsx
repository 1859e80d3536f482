/*
 * Draws the table of days, with what the terminals charged, what the tills recorded and the gap
 * between them. lectura classifies the gap of a day and colores turns that into a text colour, so
 * the tolerance for small differences is the one the totals use. The last column rests on the
 * counts of unmatched charges and accounts instead of the amounts.
 */
import { Check } from 'lucide-react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { type DiaDeTerminal, lectura } from '@/finance/conciliacion/ConciliacionDeTerminal.ts'
import { diaYMes } from '@/finance/libros/fechasDeLibros.ts'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

/**
 * The keys are the results of lectura and must change with them. A gap of 0.99 is 'igual' and
 * keeps the inherited colour, exactly 1 is already 'masEnTerminal', and -1 is 'masEnPos'.
 */
const colores = { igual: undefined, masEnTerminal: 'text-warning', masEnPos: 'text-destructive' }

/** Terminal and tills, day by day. */
export function DiasDeTerminal({ dias }: { readonly dias: readonly DiaDeTerminal[] }) {
  // The tick needs both counts to be 0 and ignores the difference, so a day can have a coloured
  // gap and a tick. Tips of 0 show a dash. The colSpan of the empty row has to match the six
  // headings, and dia serves as the row key, so a day may appear just once in dias.
  return (
    <Seccion titulo="Por día">
      <Tabla className="max-sm:[&_:is(td,th)]:px-2">
        <thead>
          <tr>
            <CeldaTitulo>Día</CeldaTitulo>
            <CeldaTitulo className="text-right">Terminal</CeldaTitulo>
            <CeldaTitulo className="text-right">POS</CeldaTitulo>
            <CeldaTitulo className="text-right">Diferencia</CeldaTitulo>
            <CeldaTitulo className="text-right">Propinas</CeldaTitulo>
            <CeldaTitulo>Por revisar</CeldaTitulo>
          </tr>
        </thead>
        <tbody>
          {dias.length === 0 && (
            <tr>
              <Celda colSpan={6} className="py-8 text-center text-muted-foreground">
                Sin cobros en este periodo
              </Celda>
            </tr>
          )}
          {dias.map((dia) => (
            <Fila key={dia.dia} className="whitespace-nowrap">
              <Celda className="first-letter:uppercase">
                {formatearFecha(dia.dia, { weekday: 'short' })} {diaYMes(dia.dia)}
              </Celda>
              <Celda className="text-right">
                {formatearMoneda(dia.terminal)} <Cuantos n={dia.terminal_n} />
              </Celda>
              <Celda className="text-right">
                {formatearMoneda(dia.pos)} <Cuantos n={dia.pos_n} />
              </Celda>
              <Celda className="text-right font-medium">
                <span className={colores[lectura(dia.terminal - dia.pos)]}>
                  {formatearMoneda(dia.terminal - dia.pos)}
                </span>
              </Celda>
              <Celda className="text-right">{dia.propinas ? formatearMoneda(dia.propinas) : '—'}</Celda>
              <Celda>
                <span className="flex gap-1.5">
                  {dia.sin_pedido > 0 && <Insignia tono="peligro">{dia.sin_pedido} sin pedido</Insignia>}
                  {dia.sin_cobro > 0 && <Insignia>{dia.sin_cobro} sin cobro</Insignia>}
                  {dia.sin_pedido === 0 && dia.sin_cobro === 0 && (
                    <Check aria-label="Nada" className="size-4 text-success" />
                  )}
                </span>
              </Celda>
            </Fila>
          ))}
        </tbody>
      </Tabla>
    </Seccion>
  )
}

/**
 * Number of charges or accounts behind an amount; on narrow screens it drops to its own line under
 * the figure.
 */
const Cuantos = ({ n }: { readonly n: number }) => (
  <span className="text-muted-foreground max-sm:block max-sm:text-xs">({n})</span>
)
