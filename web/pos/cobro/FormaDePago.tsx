import { Plus, X } from 'lucide-react'
import { formatearCorto, formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { MetodoCobro, MetodoPago } from '@/payments/MetodoPago.ts'
import { calcularCambio } from '@/pos/cobro/cobroCaja.ts'
import { type ParteEscrita, type Reparto, restoDeParte } from '@/pos/cobro/importesCobro.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const METODOS = [
  { valor: 'efectivo', etiqueta: 'Efectivo' },
  { valor: 'tarjeta', etiqueta: 'Tarjeta' },
  { valor: 'transferencia', etiqueta: 'Transferencia' },
  { valor: 'app', etiqueta: 'Apps' },
] as const satisfies readonly { valor: MetodoPago; etiqueta: string }[]
const BILLETES = [100, 200, 500, 1000]
const MAXIMO_PARTES = 4
/** How the customer pays, as far as the cashier has said. */
export interface PagoEscrito {
  readonly metodo: MetodoCobro | null
  /** Cash on the counter. */
  readonly recibido: string
  readonly partes: readonly ParteEscrita[]
  /** Cash on the counter for the cash part of a split payment. */
  readonly recibidoEnReparto: string
}

export const SIN_PAGO: PagoEscrito = {
  metodo: null,
  recibido: '',
  partes: [
    { id: 0, metodo: 'efectivo', monto: '' },
    { id: 1, metodo: 'tarjeta', monto: '' },
  ],
  recibidoEnReparto: '',
}

interface FormaDePagoProps {
  readonly pago: PagoEscrito
  readonly onCambio: (cambios: Partial<PagoEscrito>) => void
  readonly total: number
  readonly reparto: Reparto
}

export function FormaDePago({ pago, onCambio, total, reparto }: FormaDePagoProps) {
  const { metodo } = pago
  return (
    <section aria-label="Método de Pago" className="grid gap-4">
      <h3 className="font-semibold">Método de Pago</h3>
      <div className="grid grid-cols-2 gap-2">
        {METODOS.map(({ valor, etiqueta }) => (
          <BotonMetodo key={valor} elegido={metodo === valor} onClick={() => onCambio({ metodo: valor })}>
            {etiqueta}
          </BotonMetodo>
        ))}
        <BotonMetodo ancho elegido={metodo === 'mixto'} onClick={() => onCambio({ metodo: 'mixto' })}>
          Dividir pago
        </BotonMetodo>
      </div>
      {metodo === 'efectivo' && <EnEfectivo pago={pago} onCambio={onCambio} total={total} />}
      {metodo === 'mixto' && <Dividido pago={pago} onCambio={onCambio} total={total} reparto={reparto} />}
      {metodo && metodo !== 'efectivo' && metodo !== 'mixto' && (
        <p className="rounded-xl bg-muted p-4 text-sm">
          Confirma el pago con {metodo[0]?.toUpperCase()}
          {metodo.slice(1)}
        </p>
      )}
    </section>
  )
}

interface BotonMetodoProps {
  readonly elegido: boolean
  readonly ancho?: boolean
  readonly onClick: () => void
  readonly children: string
}

function BotonMetodo({ elegido, ancho, onClick, children }: BotonMetodoProps) {
  return (
    <Button
      size="lg"
      variant={elegido ? 'default' : 'outline'}
      aria-pressed={elegido}
      className={ancho ? 'col-span-2' : ''}
      // The field for the cash scrolls into view, and brings another way to pay under a thumb that taps twice.
      onClick={({ detail }) => detail > 1 || onClick()}
    >
      {children}
    </Button>
  )
}

function EnEfectivo({ pago, onCambio, total }: Omit<FormaDePagoProps, 'reparto'>) {
  const recibido = leerImporte(pago.recibido)
  const { falta, cambio } = calcularCambio(recibido, total)
  return (
    <div className="grid gap-2">
      <Campo etiqueta="Monto Recibido">
        <EntradaDinero
          autoFocus
          valor={pago.recibido}
          onCambio={(escrito) => onCambio({ recibido: escrito })}
          // The change below it comes into sight together with the field.
          className="h-13 scroll-mb-36 text-xl sm:text-xl"
        />
      </Campo>
      <div className="grid grid-cols-4 gap-2">
        {BILLETES.map((billete) => (
          <Button
            key={billete}
            variant="outline"
            className="px-1 tabular-nums"
            onClick={() => onCambio({ recibido: String(billete) })}
          >
            {formatearCorto(billete)}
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

function Dividido({ pago, onCambio, total, reparto }: FormaDePagoProps) {
  const { partes } = pago
  const recibido = leerImporte(pago.recibidoEnReparto)
  const cambiarParte = (id: number, cambios: Partial<ParteEscrita>) =>
    onCambio({ partes: partes.map((parte) => (parte.id === id ? { ...parte, ...cambios } : parte)) })
  const { falta, cambio } = calcularCambio(recibido, reparto.efectivo)

  return (
    <div className="grid gap-3">
      <p className="text-sm font-medium">¿Cómo se paga cada parte?</p>
      <ul className="grid gap-2">
        {partes.map(({ id, metodo, monto }, orden) => (
          <li key={id} className="flex items-center gap-1.5">
            <Selector
              aria-label={`Forma de pago de la parte ${orden + 1}`}
              valor={metodo}
              opciones={METODOS}
              onCambio={(elegido) => cambiarParte(id, { metodo: elegido })}
              className="min-w-0 flex-1"
            />
            <div className="w-32">
              <EntradaDinero
                aria-label={`Monto de la parte ${orden + 1}`}
                valor={monto}
                onCambio={(escrito) => cambiarParte(id, { monto: escrito })}
              />
            </div>
            <Button
              variant="secondary"
              className="px-3"
              onClick={() =>
                cambiarParte(id, { monto: escribirImporte(restoDeParte(partes, id, total).toFixed(2)) })
              }
            >
              Resto
            </Button>
            {partes.length > 2 && (
              <BotonIcono
                icono={X}
                etiqueta={`Quitar la parte ${orden + 1}`}
                onClick={() => onCambio({ partes: partes.filter((parte) => parte.id !== id) })}
              />
            )}
          </li>
        ))}
      </ul>
      {partes.length < MAXIMO_PARTES && (
        <Button
          variant="ghost"
          className="justify-self-start"
          onClick={() =>
            onCambio({
              partes: [
                ...partes,
                { id: Math.max(...partes.map(({ id }) => id)) + 1, metodo: 'tarjeta', monto: '' },
              ],
            })
          }
        >
          <Plus aria-hidden />
          Agregar otra forma de pago
        </Button>
      )}
      <Cuadre reparto={reparto} total={total} />
      {reparto.unSoloMetodo && (
        <p className="text-sm text-warning">
          Usa al menos dos formas de pago distintas (si todo es con una sola, elígela arriba).
        </p>
      )}
      {reparto.efectivo > 0 && (
        <div className="grid gap-2">
          <Campo
            etiqueta={
              <>
                Efectivo recibido <span className="text-muted-foreground">(para calcular el cambio)</span>
              </>
            }
          >
            <EntradaDinero
              placeholder={escribirImporte(reparto.efectivo.toFixed(2))}
              valor={pago.recibidoEnReparto}
              onCambio={(escrito) => onCambio({ recibidoEnReparto: escrito })}
            />
          </Campo>
          {recibido > 0 && (
            <Saldo
              texto={falta > 0 ? 'Falta efectivo:' : 'Cambio:'}
              monto={falta > 0 ? falta : cambio}
              alerta={falta > 0}
            />
          )}
        </div>
      )}
    </div>
  )
}

function Cuadre({
  reparto: { cuadra, diferencia },
  total,
}: {
  readonly reparto: Reparto
  readonly total: number
}) {
  if (cuadra) return <Saldo texto="Cuadra con el total" monto={total} />
  return diferencia > 0 ? (
    <Saldo texto="Falta por cobrar" monto={diferencia} alerta />
  ) : (
    <Saldo texto="Sobra" monto={-diferencia} alerta />
  )
}

interface SaldoProps {
  readonly texto: string
  readonly monto: number
  readonly alerta?: boolean
}

function Saldo({ texto, monto, alerta }: SaldoProps) {
  return (
    <p
      role="status"
      className={unirClases(
        'flex items-center justify-between rounded-xl px-4 py-3 font-semibold',
        alerta ? 'bg-warning/12 text-warning' : 'bg-success/12 text-success',
      )}
    >
      <span>{texto}</span>
      <span className="text-xl tabular-nums">{formatearImporte(monto)}</span>
    </p>
  )
}
