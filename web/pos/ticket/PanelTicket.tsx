/*
 * Shows a ticket that the parent owns: changes to lines, mode or discount go up through `onCambio`
 * and are seen here once a new `ticket` comes down. The one thing this panel remembers itself is
 * the line whose note is being written. The amounts are worked out again on each render, and the
 * suggested tip follows from what is to be paid. The dialogs for table, delivery, order notes and
 * discount are requested from the parent with `onAbrir`, while the dialog for a line's note is
 * opened here.
 */
import { Bike, Eraser, Percent, Printer, ShoppingBag, StickyNote, Utensils } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { propinasSugeridas } from '@/core/dinero/propinasSugeridas.ts'
import { PARA_LLEVAR, tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { sugierePropina } from '@/pos/cobro/cobroCaja.ts'
import { cambiarCantidad } from '@/pos/ticket/cambiarCantidad.ts'
import { DialogoNota } from '@/pos/ticket/DialogoNota.tsx'
import type { LineaTicket, ModoTicket } from '@/pos/ticket/LineaTicket.ts'
import { anotarLinea, quitarLinea } from '@/pos/ticket/lineasTicket.ts'
import { imprimirPreCuenta } from '@/pos/ticket/preCuenta.ts'
import { RenglonTicket } from '@/pos/ticket/RenglonTicket.tsx'
import type { Ticket } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'
import { useRecienAgregado } from '@/pos/ticket/useRecienAgregado.ts'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { unaParada } from '@/ui/unaParada.ts'

/**
 * `as const` keeps each `valor` a literal; widened to string, they would no longer fit the
 * `ModoTicket` that `cambiarModo` takes.
 */
const MODOS = [
  { valor: 'comedor', etiqueta: tiposDePedido.dine_in, icono: Utensils },
  { valor: 'para_llevar', etiqueta: 'Llevar', icono: ShoppingBag },
  { valor: 'delivery', etiqueta: tiposDePedido.delivery, icono: Bike },
] as const

interface PanelTicketProps {
  readonly ticket: Ticket
  /** The ids of what the branch sells at this moment. */
  readonly enMenu: ReadonlySet<string>
  /**
   * Shown on the send button only. The panel does not lock the lines meanwhile, and `trasEnviar`
   * keeps what was added to them while the order was on its way.
   */
  readonly enviando: boolean
  /**
   * Takes just the fields that change, but each one whole: for a single line's quantity the
   * complete new list is passed, since the ticket is readonly.
   */
  readonly onCambio: (cambios: Partial<Pick<Ticket, 'lineas' | 'modo' | 'descuento'>>) => void
  readonly onEnviar: () => void
  /** Opens one of the ticket's dialogs. */
  readonly onAbrir: (dialogo: 'mesaDelTicket' | 'domicilio' | 'notas' | 'descuento') => void
  /**
   * Called directly by the press; the panel asks for no confirmation first.
   */
  readonly onLimpiar: () => void
  /** Closes the panel, where it lies over the page. */
  readonly cierre?: ReactNode
  /** What the cashier must not miss; it takes its room from the lines. */
  readonly aviso?: ReactNode
}

/** The ticket being built: what is on it, what it comes to, and the way to the kitchen. */
export function PanelTicket({
  ticket,
  enMenu,
  enviando,
  onCambio,
  onEnviar,
  onAbrir,
  onLimpiar,
  cierre,
  aviso,
}: PanelTicketProps) {
  const { lineas, modo, mesa, cliente, notas, envio } = ticket
  // The line as it was when its note was opened. Only its id, name and note are read from this
  // copy; saving applies the text to the current `lineas` by id, so a quantity that changed in
  // between is not set back.
  const [anotando, setAnotando] = useState<LineaTicket | null>(null)
  // This `descuento` is the amount taken off, shown below as a negative figure, whereas
  // `ticket.descuento` is the discount that was chosen, or null.
  const { subtotal, descuento, etiquetaDescuento, porPagar } = totalesTicket(lineas, ticket.descuento, envio)
  const lista = useRecienAgregado(lineas)
  const vacio = lineas.length === 0
  const enComedor = modo === 'comedor'
  // Of three suggestions, floor(3 / 2) = 1 picks the second. An empty list gives undefined, and
  // the tip row is then left out.
  const propinas = propinasSugeridas(porPagar)
  // What most guests leave lies in the middle.
  const propina = propinas[Math.floor(propinas.length / 2)]

  // Choosing delivery leaves `modo` untouched and only asks for the dialog, so a cashier who backs
  // out of it is still in the earlier mode.
  function cambiarModo(elegido: ModoTicket): void {
    // Nobody is in delivery mode before it is known where to.
    if (elegido === 'delivery') onAbrir('domicilio')
    else onCambio({ modo: elegido })
  }

  // A line whose product has left `enMenu` is marked as run out but stays on the ticket, and it
  // does not disable sending; an empty ticket does. Taking one from a quantity of 1 removes the
  // line, and removing a promotion's line takes its whole group along. The tip is only a
  // suggestion: the button shows `porPagar`, which does not include it. `DialogoNota` is mounted
  // only while `anotando` is set, so each opening starts from the note stored on that line.
  return (
    <section aria-label="Ticket" className="flex min-h-0 min-w-0 flex-1 flex-col overflow-y-auto bg-card">
      <header className="grid gap-2 border-b p-3 pb-2">
        <div ref={unaParada} className="flex items-center gap-1">
          <Segmentos
            aria-label="Tipo de pedido"
            valor={modo}
            onCambio={cambiarModo}
            opciones={MODOS}
            className="flex-1"
          />
          {cierre}
        </div>
        <div className="flex min-h-11 items-center justify-between gap-3 px-1">
          <h2 className="truncate font-display text-lg font-semibold">{tituloDe(ticket)}</h2>
          {enComedor ? (
            <Button
              variant="outline"
              size="sm"
              className="pointer-coarse:h-11"
              onClick={() => onAbrir('mesaDelTicket')}
            >
              {mesa ? 'Cambiar mesa' : 'Elegir mesa'}
            </Button>
          ) : (
            <span className="text-sm text-muted-foreground tabular-nums">
              {cuantos(lineas.length, 'producto')}
            </span>
          )}
        </div>
        {!enComedor && cliente && (
          <div className="px-1 text-sm text-muted-foreground">
            <p className="font-medium text-foreground">{cliente.customerName}</p>
            {cliente.customerPhone && (
              <p className="tabular-nums">{formatearTelefono(cliente.customerPhone)}</p>
            )}
            {modo === 'delivery' && <p>{cliente.address}</p>}
          </div>
        )}
      </header>

      {/* Where the window is low or the text large, the panel scrolls: a ticket without its lines cannot be checked. */}
      <div ref={mostrarQueSigue} className="min-h-32 flex-1 scroll-py-10 overflow-y-auto">
        {vacio ? (
          <EstadoVacio icono={ShoppingBag} titulo="Agrega productos al ticket" />
        ) : (
          <div ref={unaParada}>
            <ul ref={lista} className="divide-y">
              {lineas.map((linea) => (
                <RenglonTicket
                  key={linea.id}
                  linea={linea}
                  agotado={!enMenu.has(linea.product_id)}
                  onCantidad={(cambio) => onCambio({ lineas: cambiarCantidad(lineas, linea.id, cambio) })}
                  onQuitar={() => onCambio({ lineas: quitarLinea(lineas, linea.id) })}
                  onNota={() => setAnotando(linea)}
                />
              ))}
            </ul>
          </div>
        )}
      </div>

      {aviso && <div className="p-3">{aviso}</div>}
      <footer className="grid grid-cols-1 gap-2.5 border-t px-3 pt-3">
        {notas && (
          <button
            type="button"
            onClick={() => onAbrir('notas')}
            className="truncate rounded-lg bg-warning/10 px-3 py-2 text-left text-sm"
          >
            Nota a cocina: {notas}
          </button>
        )}
        <Importes className="gap-1 px-1 [&_dt]:text-muted-foreground">
          <Importe nombre="Subtotal productos" monto={formatearImporte(subtotal)} />
          {envio > 0 && <Importe nombre="Cargo envío" monto={formatearImporte(envio)} />}
          {descuento > 0 && (
            <Importe
              nombre={
                <>
                  {etiquetaDescuento || 'Descuento'}{' '}
                  <button
                    type="button"
                    className="relative px-1 text-enfasis underline underline-offset-2 after:absolute after:-inset-x-3 after:-inset-y-3"
                    onClick={() => onCambio({ descuento: null })}
                  >
                    quitar
                  </button>
                </>
              }
              monto={formatearImporte(-descuento)}
            />
          )}
          {propina &&
            sugierePropina({ isTakeaway: modo === 'para_llevar', isDelivery: modo === 'delivery' }) && (
              <Importe
                nombre={`Propina sugerida (${propina.porcentaje}%)`}
                monto={formatearImporte(propina.monto)}
              />
            )}
        </Importes>
        <div ref={unaParada} className="flex flex-wrap gap-1.5">
          <Accion
            icono={Printer}
            texto="Pre-cuenta"
            disabled={vacio}
            onClick={() => imprimirPreCuenta(ticket)}
          />
          <Accion icono={StickyNote} texto="Nota" disabled={vacio} onClick={() => onAbrir('notas')} />
          <Accion icono={Percent} texto="Descuento" disabled={vacio} onClick={() => onAbrir('descuento')} />
          <Accion icono={Eraser} texto="Limpiar" disabled={vacio} onClick={onLimpiar} />
        </div>
        {/* The button stays in sight where the panel scrolls. */}
        <div className="sticky bottom-0 -mx-3 -mt-1 grid bg-card px-3 pt-1 pb-[max(0.75rem,env(safe-area-inset-bottom))]">
          <Button
            size="lg"
            variant="brand"
            disabled={vacio}
            ocupado={enviando}
            onClick={onEnviar}
            className="justify-between text-base"
          >
            <span>{enviando ? 'Enviando...' : 'Enviar a cocina'}</span>
            <span className="text-lg tabular-nums">{formatearImporte(porPagar)}</span>
          </Button>
        </div>
      </footer>

      {anotando && (
        <DialogoNota
          nombre={anotando.name}
          nota={anotando.notes ?? ''}
          onGuardar={(nota) => onCambio({ lineas: anotarLinea(lineas, anotando.id, nota) })}
          onCerrar={() => setAnotando(null)}
        />
      )}
    </section>
  )
}

/**
 * There is no default branch, so that under strict type checking a mode added to `ModoTicket` is
 * reported here until it gets a title.
 */
function tituloDe({ modo, mesa, cliente }: Ticket): string {
  switch (modo) {
    case 'delivery':
      return 'Pedido a domicilio'
    case 'comedor':
      // With table 5 chosen this reads "Mesa 5". Dine-in without a table is a normal state while
      // the order is being built.
      return mesa ? `Mesa ${mesa.numero}` : 'Nueva Orden'
    case 'para_llevar':
      // `||` rather than `??`: an empty name must fall back to the general title too, or the
      // heading would be blank.
      return cliente?.customerName || PARA_LLEVAR
  }
}

interface AccionProps {
  /**
   * Borrows the type of one icon to describe them all, since the icons of the library share the
   * same component type.
   */
  readonly icono: typeof Printer
  readonly texto: string
  readonly disabled: boolean
  readonly onClick: () => void
}

/**
 * The icon is renamed with a capital because JSX takes a lower-case tag for an HTML element.
 * `resto` carries `disabled` and `onClick` on to the button.
 */
function Accion({ icono: Icono, texto, ...resto }: AccionProps) {
  return (
    <Button
      variant="secondary"
      className="h-13 shrink grow basis-0 flex-col gap-0.5 px-1.5 text-xs"
      {...resto}
    >
      <Icono aria-hidden />
      {texto}
    </Button>
  )
}
