/*
 * Sums up a list of consumption records twice: once for each kind, with value, pieces and cost,
 * and once for each person who had staff meals. The arithmetic is left to the helpers in
 * consumos.ts. The heading speaks of seven days, but nothing here filters by date, so the caller
 * has to pass just those records.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { cuantos } from '@/core/texto/cuantos.ts'
import {
  type Consumo,
  comidaPorPersona,
  ORDEN_TIPOS,
  sumarConsumos,
  TIPOS_CONSUMO,
} from '@/pos/consumo/consumos.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

const pesos = (monto: number) => formatearMoneda(monto, 'corto')

/** What the house has given away lately, for those who answer for it. */
export function ConsumosDeLaSemana({ consumos }: { readonly consumos: readonly Consumo[] }) {
  // Already grouped by name and sorted, which is why the name can serve as the key of a row.
  const personas = comidaPorPersona(consumos)
  return (
    <Tarjeta className="grid gap-4 p-4 md:p-5">
      <h2 className="font-semibold">Últimos 7 días</h2>
      <StatStrip
        items={ORDEN_TIPOS.map((tipo) => {
          // A kind without records still gets its place, with zeros, so the strip keeps the same
          // columns.
          const { valor, piezas, costo } = sumarConsumos(consumos.filter(({ kind }) => kind === tipo))
          return {
            etiqueta: TIPOS_CONSUMO[tipo].corto,
            valor: pesos(valor),
            nota: `${cuantos(piezas, 'pieza')} · costo ${pesos(costo)}`,
          }
        })}
      />
      {personas.length > 0 && (
        <section>
          <h3 className="text-sm font-semibold">Comida de personal por persona</h3>
          <ul className="mt-1 divide-y text-sm">
            {personas.map(({ persona, valor }) => (
              <li key={persona} className="flex justify-between gap-3 py-2">
                <span>{persona}</span>
                <span className="font-semibold tabular-nums">{pesos(valor)}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
      <p className="text-xs text-pretty text-muted-foreground">
        Valor a precio de menú. El costo solo incluye platillos que ya tienen receta.
      </p>
    </Tarjeta>
  )
}
