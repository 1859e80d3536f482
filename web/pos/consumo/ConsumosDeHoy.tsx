/*
 * Lists the day's unpaid consumption, one row per record, with its amount at menu price. It only
 * draws what it is given: null shows a placeholder, an empty list a short message. It does not
 * check dates, so the caller decides what counts as today.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { type Consumo, TIPOS_CONSUMO } from '@/pos/consumo/consumos.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface ConsumosDeHoyProps {
  /** Null until they have been read. */
  readonly consumos: readonly Consumo[] | null
}

export function ConsumosDeHoy({ consumos }: ConsumosDeHoyProps) {
  // An empty array is truthy in JavaScript, so a day without records reads "Hoy (0)", while null
  // leaves the number out. In the small print, empty parts are filtered before joining, so a
  // missing reason leaves no stray dot. An amount is quantity times unit price: 2 pieces at 45
  // show 90.
  return (
    <Tarjeta className="p-4 md:p-5">
      <h2 className="font-semibold">Hoy{consumos && ` (${consumos.length})`}</h2>
      {!consumos ? (
        <Esqueleto className="mt-3 h-9" />
      ) : consumos.length === 0 ? (
        <p className="mt-2 text-sm text-muted-foreground">Nada registrado hoy.</p>
      ) : (
        <ul className="mt-1 -mb-2.5 divide-y">
          {consumos.map(({ id, quantity, product_name, kind, person_name, reason, unit_price, registro }) => (
            <li key={id} className="flex items-baseline justify-between gap-3 py-2.5">
              <div className="min-w-0">
                <p className="text-sm font-medium">
                  {quantity}× {product_name}
                </p>
                <p className="text-xs text-pretty text-muted-foreground">
                  {[
                    TIPOS_CONSUMO[kind].corto,
                    person_name,
                    reason,
                    // Anybody may write any name above.
                    registro && registro !== person_name && `Lo registró ${registro}`,
                  ]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
              </div>
              <p className="text-sm font-semibold tabular-nums">
                {formatearMoneda(quantity * unit_price, 'corto')}
              </p>
            </li>
          ))}
        </ul>
      )}
    </Tarjeta>
  )
}
