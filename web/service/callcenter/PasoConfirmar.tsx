/*
 * Shows the whole order for a last check: customer, destination, lines, totals and form of
 * payment. It changes nothing itself; the payment, the way back and the sending all go to the
 * parent through callbacks. The total comes ready-made in `totales` and appears both in the
 * breakdown and on the button. When the order is sent, the parent also gets a function with which
 * to have the prices read and shown anew.
 */
import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Cliente } from '@/core/clientes/altaDeClientes.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import type { DestinoDeLlamada } from '@/service/callcenter/destinoDeLlamada.ts'
import { FORMAS_PAGO_LLAMADA, type Llamada } from '@/service/callcenter/Llamada.ts'
import { TotalesDeLlamada } from '@/service/callcenter/TotalesDeLlamada.tsx'
import type { TotalesLlamada } from '@/service/callcenter/useTotalesLlamada.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

/** On a phone "Levantar pedido" may appear under the thumb that has just pressed "Continuar". */
const REPOSO_MS = 500

interface PasoConfirmarProps {
  readonly llamada: Llamada
  readonly cliente: Cliente
  readonly destino: DestinoDeLlamada
  readonly totales: TotalesLlamada
  /**
   * While true, "Atrás" is disabled and the sending button shows as busy, so that the agent does
   * not leave the step with an order on its way.
   */
  readonly enviando: boolean
  readonly onFormaPago: (formaPago: Llamada['formaPago']) => void
  readonly onAtras: () => void
  /** Puts today's prices in place of those that the customer was told. */
  readonly releer: () => Promise<string | undefined>
  /** `volverAVer` is for an order that costs more than is shown here. */
  readonly onLevantar: (volverAVer: () => Promise<void>) => void
}

/** What the agent reads back to the customer before it goes to the kitchen. */
export function PasoConfirmar({
  llamada,
  cliente,
  destino,
  totales,
  enviando,
  onFormaPago,
  onAtras,
  releer,
  onLevantar,
}: PasoConfirmarProps) {
  // `releer` goes into the hook, and two things come out: `volverAVer`, handed to `onLevantar` on
  // the press, and `aviso`, drawn just above the buttons.
  const { volverAVer, aviso } = useLoVisto(releer)
  // The address with its references is shown only for a delivery. For a pickup, the branch name
  // stands alone after "Recoger".
  const aDomicilio = llamada.tipo === 'delivery'
  // While this is true, a press on the sending button does nothing. The button is marked with
  // `aria-disabled` and not `disabled`, because a disabled button could not take the focus that
  // `autoFocus` gives it.
  const recienLlegado = useRecienLlegado(REPOSO_MS)
  // Each line shows its own price times quantity: 3 at 45.50 gives 136.50. The lines are not
  // summed here; the total is the one in `totales`.
  return (
    <Tarjeta className="mx-auto grid max-w-2xl gap-5">
      <dl className="grid gap-4">
        <Dato nombre="Cliente">
          {cliente.name} · <span className="tabular-nums">{formatearTelefono(cliente.phone)}</span>
        </Dato>
        <Dato nombre="Entrega">
          {aDomicilio ? 'A domicilio' : 'Recoger'} · {destino.sucursal?.name}
          {aDomicilio && <p className="font-normal text-muted-foreground">{destino.conReferencias}</p>}
          {destino.aMano && (
            <p className="font-normal text-warning">
              Dirección sin ubicar en el mapa: sucursal elegida a mano.
            </p>
          )}
        </Dato>
      </dl>
      <ul className="grid gap-3 border-y py-4">
        {llamada.lineas.map(({ lineId, name, notes, price, quantity }) => (
          <li key={lineId} className="flex items-start justify-between gap-3 text-sm">
            <span>
              <span className="font-medium">
                {quantity}× {name}
              </span>
              {notes && <span className="block text-muted-foreground">{notes}</span>}
            </span>
            <span className="tabular-nums">{formatearImporte(price * quantity)}</span>
          </li>
        ))}
      </ul>
      <TotalesDeLlamada totales={totales} />
      <Campo etiqueta="Forma de pago">
        <Selector valor={llamada.formaPago} onCambio={onFormaPago} opciones={FORMAS_PAGO_LLAMADA} />
      </Campo>
      {aviso}
      <div className="flex justify-between gap-3 max-sm:flex-col-reverse">
        <Button variant="outline" size="lg" disabled={enviando} onClick={onAtras}>
          <ArrowLeft aria-hidden />
          Atrás
        </Button>
        <Button
          size="lg"
          autoFocus
          ocupado={enviando}
          aria-disabled={recienLlegado}
          onClick={() => recienLlegado || onLevantar(volverAVer)}
          className="tabular-nums"
        >
          Levantar pedido · {formatearImporte(totales.total)}
        </Button>
      </div>
    </Tarjeta>
  )
}

/**
 * One term and its value in the list above. `children` may hold whole paragraphs, as the delivery
 * entry does with its address and its warning.
 */
function Dato({ nombre, children }: { readonly nombre: string; readonly children: ReactNode }) {
  return (
    <div className="grid gap-0.5">
      <dt className="text-sm text-muted-foreground">{nombre}</dt>
      <dd className="font-medium">{children}</dd>
    </div>
  )
}
