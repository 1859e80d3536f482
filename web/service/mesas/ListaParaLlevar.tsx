/*
 * Draws the open takeaway orders as cards, each of which hands its order to the caller when
 * pressed. From the orders it receives it keeps those marked as takeaway, and derives for each how
 * long it has been open, whether the kitchen is done with it and what is left to collect. Badge
 * and card colours come from `EstadoEnSala`, so a ready order looks like a ready table.
 */
import { Bike, Clock } from 'lucide-react'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { estadosDePedido } from '@/core/pedidos/estadosDePedido.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { nombreDePila } from '@/core/texto/nombreDePila.ts'
import { montoACobrar } from '@/payments/montoACobrar.ts'
import { todoListo } from '@/pos/cocina/todoListo.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { EstadoEnSala, tarjetaEnSala } from '@/service/mesas/EstadoEnSala.tsx'
import { tiempoCuentaAbierta } from '@/service/mesas/tiempoCuentaAbierta.ts'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { variosRef } from '@/ui/variosRef.ts'

/**
 * Made once, outside the component: React detaches and attaches a ref function again whenever its
 * identity changes, which would happen on every render if it were built inside.
 */
const tarjetas = variosRef(unaParada, reposarLoMovido)

interface ListaParaLlevarProps {
  readonly pedidos: readonly PedidoAbierto[]
  readonly terminados: ReadonlySet<string>
  /**
   * Left out, it counts as false, and neither the amount nor 'Pagado' is shown.
   */
  readonly conTotal?: boolean
  readonly onAbrir: (pedido: PedidoAbierto) => void
}

/** The open orders that leave the restaurant. */
export function ListaParaLlevar({ pedidos, terminados, conTotal, onAbrir }: ListaParaLlevarProps) {
  // One moment shared by all the cards, so that their times are comparable. It stands before the
  // early return because hooks must run in the same order on each render.
  const ahora = useAhora(60_000)
  // The flag decides, not `order_type`: a delivery order is listed if it carries the flag too, and
  // then gets the bicycle.
  const paraLlevar = pedidos.filter(({ is_takeaway }) => is_takeaway)
  // With no such order the heading goes as well, instead of standing there with (0).
  if (paraLlevar.length === 0) return null
  return (
    <section aria-labelledby="para-llevar" className="grid gap-3">
      <h2 id="para-llevar" className="text-base font-semibold">
        Para llevar <span className="font-normal text-muted-foreground">({paraLlevar.length})</span>
      </h2>
      <ul ref={tarjetas} className="grid grid-cols-[repeat(auto-fill,minmax(9.75rem,1fr))] gap-3">
        {paraLlevar.map((pedido) => {
          const abierto = tiempoCuentaAbierta(pedido.created_at, ahora)
          // Each order is judged alone, in a list of one, so a ready order does not wait for the
          // others. Once ready, its badge takes the place of the order's own status; until then
          // the card has the look of an occupied table whatever that status is.
          const listo = todoListo([pedido], terminados)
          const { pagado, monto } = montoACobrar(pedido)
          // An order without a number is named by the first six characters of its id: 'a1b2c3d4'
          // is passed on as 'a1b2c3'.
          return (
            <li key={pedido.id}>
              <button
                type="button"
                onClick={() => onAbrir(pedido)}
                className={unirClases(
                  'grid size-full min-h-24 grid-cols-1 content-between gap-2 rounded-xl border p-3 text-left select-none hover:bg-accent active:bg-accent',
                  tarjetaEnSala[listo ? 'lista' : 'ocupada'],
                )}
              >
                <span className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1">
                  <span className="flex min-w-0 items-center gap-1.5 font-medium tabular-nums">
                    {pedido.order_type === 'delivery' && (
                      <Bike
                        aria-label={tiposDePedido.delivery}
                        className="size-4 shrink-0 text-muted-foreground"
                      />
                    )}
                    <span className="line-clamp-2 break-words">
                      {folioCorto(pedido.order_number ?? pedido.id.slice(0, 6))}{' '}
                      {nombreDePila(pedido.customer_name)}
                    </span>
                  </span>
                  {listo ? (
                    <EstadoEnSala estado="lista" />
                  ) : (
                    <ChipEstadoMapeado estado={pedido.status} etiquetas={estadosDePedido} />
                  )}
                </span>
                <span className="flex flex-wrap items-center justify-between gap-x-2 text-sm tabular-nums">
                  <span className="flex items-center gap-1 text-muted-foreground">
                    <Clock aria-hidden className="size-4" />
                    {abierto}
                  </span>
                  {conTotal && (
                    <span className="font-semibold">{pagado ? 'Pagado' : formatearImporte(monto)}</span>
                  )}
                </span>
              </button>
            </li>
          )
        })}
      </ul>
    </section>
  )
}
