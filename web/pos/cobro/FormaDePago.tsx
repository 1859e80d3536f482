/*
 * Offers the ways to pay and, below them, what the chosen one needs: the cash received with its
 * change, the parts of a split payment, or a reminder to confirm the payment. It holds no payment
 * state itself. Each tap or entry goes out through onCambio as a partial change, and the parent
 * sends the merged pago back, which decides the panel that is shown.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { billetes } from '@/pos/cobro/billetes.ts'
import { calcularCambio } from '@/pos/cobro/cobroCaja.ts'
import type { Reparto } from '@/pos/cobro/importesCobro.ts'
import { PagoDividido } from '@/pos/cobro/PagoDividido.tsx'
import { METODOS, type PagoEscrito } from '@/pos/cobro/PagoEscrito.ts'
import { Saldo } from '@/pos/cobro/Saldo.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, leerImporte } from '@/ui/importe.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { useMedios } from '@/ui/useMovil.ts'

/** What most people pay with stands first and large. */
const GRANDES = 2

interface FormaDePagoProps {
  readonly pago: PagoEscrito
  /**
   * Gets only the fields that change, so the parent has to merge them; replacing the whole object
   * would lose the rest.
   */
  readonly onCambio: (cambios: Partial<PagoEscrito>) => void
  /**
   * What is still to be collected, after earlier payments, and not the total of the account.
   */
  readonly total: number
  /**
   * Used by the split payment alone, and worked out by the parent, which needs it for its own
   * checks too.
   */
  readonly reparto: Reparto
}

/**
 * The split payment is appended after METODOS as one more button, and the first two positions get
 * half the width each. A click with a detail above 1 is the rest of a double tap and is ignored;
 * pressing a button by keyboard gives 0 and passes.
 */
export function FormaDePago({ pago, onCambio, total, reparto }: FormaDePagoProps) {
  // While no method is chosen none of the three panels appears.
  const { metodo } = pago
  return (
    <section aria-label="Método de Pago" className="grid gap-3">
      {/* At a desk it stands beside the order's heading, which has a button's height. */}
      <h3 className="font-semibold md:flex md:min-h-11 md:items-center">Método de Pago</h3>
      <div ref={unaParada} className="grid grid-cols-6 gap-2">
        {[...METODOS, { valor: 'mixto', etiqueta: 'Dividir pago' } as const].map(
          ({ valor, etiqueta }, lugar) => (
            <Button
              key={valor}
              size="lg"
              variant={metodo === valor ? 'default' : 'outline'}
              aria-pressed={metodo === valor}
              className={lugar < GRANDES ? 'col-span-3' : 'col-span-2 px-1 text-sm max-[17rem]:col-span-full'}
              // The field for the cash scrolls into view, and brings another way to pay under a thumb that taps twice.
              onClick={({ detail }) => detail > 1 || onCambio({ metodo: valor })}
            >
              {etiqueta}
            </Button>
          ),
        )}
      </div>
      {metodo === 'efectivo' && <EnEfectivo pago={pago} onCambio={onCambio} total={total} />}
      {metodo === 'mixto' && <PagoDividido pago={pago} onCambio={onCambio} total={total} reparto={reparto} />}
      {metodo && metodo !== 'efectivo' && metodo !== 'mixto' && (
        <p className="rounded-xl bg-muted p-4 text-sm">
          Confirma el pago con {metodo[0]?.toUpperCase()}
          {metodo.slice(1)}
        </p>
      )}
    </section>
  )
}

/**
 * A bill button replaces the received amount instead of adding to it: tapping 100 and then 200
 * leaves 200. Two bills together have to be typed.
 */
function EnEfectivo({ pago, onCambio, total }: Omit<FormaDePagoProps, 'reparto'>) {
  // A fine pointer is taken as a sign of a desk with a real keyboard, where the field can take the
  // focus at once.
  const conTeclas = useMedios('(pointer: fine)')
  // The state keeps the text as typed, and the number is read from it on each render.
  const recibido = leerImporte(pago.recibido)
  // One of the two is shown: a shortfall above 0 comes first and is marked as an alert, otherwise
  // the change appears. With nothing due and nothing received the line is left out.
  const { falta, cambio } = calcularCambio(recibido, total)
  return (
    <div className="grid gap-2">
      <Campo etiqueta="Monto Recibido">
        <EntradaDinero
          // The keyboard of a phone or tablet would cover the bills below, which most people pay with.
          autoFocus={conTeclas}
          enterKeyHint="done"
          valor={pago.recibido}
          onCambio={(escrito) => onCambio({ recibido: escrito })}
          // The change below it comes into sight together with the field.
          className="h-13 scroll-mb-36 text-xl sm:text-xl"
        />
      </Campo>
      <div ref={unaParada} className="grid grid-cols-4 gap-2">
        {billetes(monedaEmpresa()).map((billete) => (
          <Button
            key={billete}
            variant="outline"
            className="px-1 tabular-nums"
            onClick={() => onCambio({ recibido: escribirImporte(billete) })}
          >
            {formatearMoneda(billete, 'corto')}
          </Button>
        ))}
      </div>
      {(recibido > 0 || total > 0) && (
        <Saldo
          texto={falta > 0 ? 'Falta:' : 'Cambio:'}
          monto={falta > 0 ? falta : cambio}
          alerta={falta > 0}
        />
      )}
    </div>
  )
}
