import { Plus, X } from 'lucide-react'
import { calcularCambio } from '@/pos/cobro/cobroCaja.ts'
import { type ParteEscrita, type Reparto, restoDeParte } from '@/pos/cobro/importesCobro.ts'
import { METODOS, type PagoEscrito } from '@/pos/cobro/PagoEscrito.ts'
import { Saldo } from '@/pos/cobro/Saldo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'

const MAXIMO_PARTES = 4

interface PagoDivididoProps {
  readonly pago: PagoEscrito
  readonly onCambio: (cambios: Partial<PagoEscrito>) => void
  readonly total: number
  readonly reparto: Reparto
}

/** One account paid in two to four ways. */
export function PagoDividido({ pago, onCambio, total, reparto }: PagoDivididoProps) {
  const { partes } = pago
  const recibido = leerImporte(pago.recibidoEnReparto)
  const cambiarParte = (id: number, cambios: Partial<ParteEscrita>) =>
    onCambio({ partes: partes.map((parte) => (parte.id === id ? { ...parte, ...cambios } : parte)) })
  const { falta, cambio } = calcularCambio(recibido, reparto.efectivo)

  return (
    <div className="grid gap-2">
      <p className="text-sm font-medium">¿Cómo se paga cada parte?</p>
      <ul className="grid gap-2">
        {partes.map(({ id, metodo, monto }, orden) => (
          // All that stands here fits beside "Transferencia" on a phone as well, to the pixel.
          <li key={id} className="flex items-center gap-1 max-[17rem]:flex-wrap">
            <Selector
              aria-label={`Forma de pago de la parte ${orden + 1}`}
              valor={metodo}
              opciones={METODOS}
              onCambio={(elegido) => cambiarParte(id, { metodo: elegido })}
              className="min-w-0 flex-1 gap-1 px-2.5 text-sm max-[17rem]:basis-full"
            />
            <div className="w-27 max-[17rem]:flex-1">
              <EntradaDinero
                aria-label={`Monto de la parte ${orden + 1}`}
                valor={monto}
                onCambio={(escrito) => cambiarParte(id, { monto: escrito })}
                className="pr-2 pl-6 text-base sm:text-base"
              />
            </div>
            <Button
              variant="secondary"
              className="px-2"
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
                className="-mr-2 w-9"
                onClick={() => onCambio({ partes: partes.filter((parte) => parte.id !== id) })}
              />
            )}
          </li>
        ))}
      </ul>
      {partes.length < MAXIMO_PARTES && (
        <Button
          variant="ghost"
          className="-ml-2 justify-self-start px-2"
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
        <Campo
          etiqueta={
            <>
              Efectivo recibido <span className="text-muted-foreground">(para calcular el cambio)</span>
            </>
          }
        >
          {/* Side by side: below the field the change would lie behind the buttons while the cash is typed. */}
          <div className="grid grid-cols-2 items-center gap-2">
            <EntradaDinero
              enterKeyHint="done"
              placeholder={escribirImporte(reparto.efectivo.toFixed(2))}
              valor={pago.recibidoEnReparto}
              onCambio={(escrito) => onCambio({ recibidoEnReparto: escrito })}
              className="h-13 scroll-mb-4"
            />
            {recibido > 0 && (
              <Saldo
                texto={falta > 0 ? 'Falta efectivo:' : 'Cambio:'}
                monto={falta > 0 ? falta : cambio}
                alerta={falta > 0}
              />
            )}
          </div>
        </Campo>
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
