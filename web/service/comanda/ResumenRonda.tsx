/*
 * Shows what the table has ordered already, then the round with its total and the button that
 * sends it. The round is not kept here: each change to a line builds a new round with the
 * functions of `ronda.ts` and hands it to `onRonda`, and the screen follows once the caller passes
 * it back as `ronda`. Sending is left to `onEnviar`, and `enviando` tells this component that it
 * is under way.
 */
import { ShoppingBag } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'
import { cambiarCantidad } from '@/pos/ticket/cambiarCantidad.ts'
import { useRecienAgregado } from '@/pos/ticket/useRecienAgregado.ts'
import { piezasRonda, totalRonda } from '@/service/comanda/LineaComanda.ts'
import { LineaResumen } from '@/service/comanda/LineaResumen.tsx'
import { anotarLinea, quitarLinea, type Ronda } from '@/service/comanda/ronda.ts'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { DOBLE_MS } from '@/ui/ignorarDobleToque.ts'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unaParada } from '@/ui/unaParada.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

interface ResumenRondaProps {
  /**
   * The pieces in the heading and the total at the foot are counted from this alone.
   */
  readonly ronda: Ronda
  /** The ids of what the branch sells at this moment. */
  readonly enMenu: ReadonlySet<string>
  /**
   * Only to be read: these dishes have a count of their own and add nothing to the total below.
   */
  readonly yaPedido: readonly RenglonPedido[]
  /** The round joins an order that is open. */
  readonly esAdicional: boolean
  /**
   * While it is true the whole list is inert, so that no line changes under a round that is on its
   * way.
   */
  readonly enviando: boolean
  /** Whether the list opens at what is about to be sent: a long evening's dishes above would hide that. */
  readonly desdeRonda: boolean
  /**
   * Receives the complete new round, built from the `ronda` of the last render, so the caller can
   * put it in place of the old one.
   */
  readonly onRonda: (ronda: Ronda) => void
  /**
   * Not called for an empty round, nor while `recienLlegado` holds. In that second case the button
   * is only `aria-disabled`, which does not stop a click, so the handler has to check for itself.
   */
  readonly onEnviar: () => void
  /** Leads back to the menu, on screens that show one or the other. */
  readonly onAgregarMas?: () => void
}

/** What goes to the kitchen, below what has gone there before. */
export function ResumenRonda({
  ronda,
  enMenu,
  yaPedido,
  esAdicional,
  enviando,
  desdeRonda,
  onRonda,
  onEnviar,
  onAgregarMas,
}: ResumenRondaProps) {
  // This ref sits on the round's own `ul`, which is not drawn while the round is empty; `current`
  // is null then.
  const lista = useRecienAgregado(ronda)
  // On a phone the way to the kitchen appears under the thumb that has just pressed "Ver Pedido". It rests no longer than a
  // double tap takes: a waiter who knows the way would leave with his round unsent.
  const recienLlegado = useRecienLlegado(DOBLE_MS)
  // An effect event reads `desdeRonda` as it stands when the effect runs, without making it a
  // dependency.
  const alAbrir = useEffectEvent(() => {
    // With `nearest` nothing moves when the round is already in sight, and an empty round leaves
    // the list where it is.
    if (desdeRonda) lista.current?.scrollIntoView({ block: 'nearest' })
  })
  // The empty dependency list ties this to the opening. If it ran again with every change of the
  // round, it could pull the list away from the line that the waiter is working on.
  useEffect(() => alAbrir(), [])
  return (
    <section aria-label="Resumen del Pedido" className="flex min-h-0 min-w-0 flex-1 flex-col bg-card">
      <h3 className="flex min-h-12 items-center gap-2 border-b px-4 font-semibold">
        Resumen del Pedido
        {ronda.length > 0 && (
          <Insignia tono="marca" className="tabular-nums">
            {piezasRonda(ronda)}
          </Insignia>
        )}
      </h3>
      <div
        ref={mostrarQueSigue}
        inert={enviando}
        className="min-h-0 flex-1 scroll-py-10 overflow-y-auto overscroll-contain"
      >
        {yaPedido.length > 0 && (
          <div className="border-b bg-muted/60 px-4 py-3 text-sm">
            <h4 className="font-medium">
              Ya pedido en la mesa{' '}
              <span className="font-normal text-muted-foreground tabular-nums">
                ({yaPedido.reduce((suma, { quantity }) => suma + quantity, 0)})
              </span>
            </h4>
            <ul className="mt-1.5 grid gap-1 text-muted-foreground">
              {yaPedido.map(({ id, quantity, product_name, notes }) => (
                <li key={id} className="grid grid-cols-[2rem_1fr] tabular-nums">
                  {quantity}×
                  <span className="text-pretty">
                    {product_name}
                    {notes && <span className="block text-xs italic">{notes}</span>}
                  </span>
                </li>
              ))}
            </ul>
          </div>
        )}
        {ronda.length > 0 ? (
          <div ref={unaParada}>
            <ul ref={lista} className="divide-y">
              {ronda.map((linea) => (
                <LineaResumen
                  key={linea.id}
                  linea={linea}
                  agotado={!enMenu.has(linea.product.id)}
                  onPiezas={(cambio) => onRonda(cambiarCantidad(ronda, linea.id, cambio))}
                  onNota={(nota) => onRonda(anotarLinea(ronda, linea.id, nota))}
                  onQuitar={() => onRonda(quitarLinea(ronda, linea.id))}
                />
              ))}
            </ul>
          </div>
        ) : (
          yaPedido.length === 0 && (
            <EstadoVacio icono={ShoppingBag} titulo="Toca un platillo para agregarlo." />
          )
        )}
      </div>
      <footer className="grid gap-3 border-t p-3 pb-[max(0.75rem,env(safe-area-inset-bottom))]">
        <p className="flex items-baseline justify-between px-1 font-semibold">
          Total:
          <span className="font-display text-2xl tabular-nums">{formatearImporte(totalRonda(ronda))}</span>
        </p>
        <div className="flex gap-2 max-[17rem]:flex-wrap">
          {onAgregarMas && (
            <Button variant="outline" size="lg" disabled={enviando} className="px-4" onClick={onAgregarMas}>
              Agregar más
            </Button>
          )}
          <Button
            variant="brand"
            size="lg"
            disabled={ronda.length === 0}
            ocupado={enviando}
            aria-disabled={recienLlegado}
            className="min-w-0 flex-1 px-4 max-[17rem]:min-w-fit"
            onClick={() => recienLlegado || onEnviar()}
          >
            {enviando ? 'Enviando...' : esAdicional ? 'Agregar a Pedido' : 'Enviar a Cocina'}
          </Button>
        </div>
      </footer>
    </section>
  )
}
