/*
 * Draws the cart as a sheet whose opening and closing follow the state held in `useCart`. With
 * lines in the cart it shows them above a footer with the totals and the ways onward; without any
 * it shows a notice and a link to the menu. The order also asks for a quotation of its items,
 * which serves here to show a pickup discount. Changes to a line go back through `useCart`, and
 * the parts read the cart there themselves, so only the single line is handed down as a prop.
 */
import { Minus, Plus, X } from 'lucide-react'
import { Link } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { SIN_PEDIDOS_EN_LINEA } from '@/core/pedidos/estadoHorarioWeb.ts'
import type { CartLine } from '@/site/carrito/Carrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { IlustracionCarritoVacio } from '@/site/ilustraciones/IlustracionCarritoVacio.tsx'
import { DONDE_IBA } from '@/site/marco/useAlturaDePagina.ts'
import { FotoPlatillo } from '@/site/menu/FotoPlatillo.tsx'
import { BotonDePedido } from '@/site/pedidos/BotonDePedido.tsx'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { useCotizacion } from '@/site/pedidos/useCotizacion.ts'
import { usePreciosDeHoy } from '@/site/pedidos/usePreciosDeHoy.ts'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { Hoja } from '@/ui/Hoja.tsx'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

/**
 * How long, in milliseconds after the sheet has come up, a press on the link to the checkout is
 * ignored.
 */
const SEGUNDO_TOQUE_MS = 600

/** The cart, laid over whatever page the visitor is on. */
export default function HojaCarrito() {
  // The heading takes `count` while the choice of body goes by the number of lines. A count of 3
  // gives "Tu pedido · 3"; a count of 0 leaves the bare title.
  const { items, count, open, setOpen } = useCart()
  return (
    <Hoja abierta={open} onCambio={setOpen} titulo="Tu pedido" className="sitio max-md:max-w-none">
      <header className="flex h-16 shrink-0 items-center border-b pr-14 pl-5 pt-[env(safe-area-inset-top)] box-content">
        <p aria-hidden className="sitio-h text-xl">
          {`Tu pedido${count > 0 ? ` · ${count}` : ''}`}
        </p>
        <BotonCerrar className="top-[calc(0.625rem+env(safe-area-inset-top))]" />
      </header>
      {items.length > 0 ? <Pedido /> : <Vacio />}
    </Hoja>
  )
}

/**
 * Stands in for the order when there are no lines. Both texts hang on `modosDePedir()`: where
 * nothing can be ordered online, an invitation to add dishes would lead nowhere, so the visitor is
 * asked to come by instead.
 */
function Vacio() {
  // The link has to close the sheet as well as navigate, since the sheet lies over the page and
  // its open state belongs to the cart, not to the route.
  const { setOpen } = useCart()
  return (
    <div className="m-auto max-w-xs px-6 py-12 text-center">
      <IlustracionCarritoVacio className="mx-auto size-20 text-enfasis" />
      <p className="sitio-h mt-5 text-xl">
        {modosDePedir() ? 'Tu carrito está vacío' : SIN_PEDIDOS_EN_LINEA}
      </p>
      <p className="mt-2 mb-7 text-muted-foreground">
        {modosDePedir() ? 'Agrega platillos desde el menú para empezar.' : 'Mira el menú y ven a visitarnos.'}
      </p>
      <Link to="/menu" onClick={() => setOpen(false)} className="sitio-btn sitio-btn-primario">
        Ver el menú
      </Link>
    </div>
  )
}

/**
 * Lists the lines in a part that scrolls by itself, so that the totals and the links below stay in
 * sight however long the order grows.
 */
function Pedido() {
  const { items, subtotal, clear, open, setOpen } = useCart()
  // A closed sheet hands over an empty list, so changes to the cart behind it are not quoted. The
  // price hook below gets the real items in either case, together with the whole query result.
  const consulta = useCotizacion(open ? items : [], 'pickup', null)
  usePreciosDeHoy(items, consulta)
  // While `isPlaceholderData` is true the quotation is not yet the one for the present items. The
  // discount rows then stay in place, marked busy and dimmed, instead of vanishing and moving the
  // footer at each change of quantity.
  const { data: cotizacion, isPlaceholderData } = consulta
  // It was worked out for somebody who picks his order up.
  const descuento = cotizacion?.ok && seOfrece('recoger') ? (cotizacion.descuento ?? 0) : 0
  // Both places that show this text require a discount above 0. The sentence about pickup
  // subtracts from the quotation's own subtotal, because the discount was worked out on that one
  // and the cart's may already have moved on: a quoted 200 with a discount of 20 reads as 180.
  const motivo = cotizacion?.motivo_descuento
  // Shared by both links of the footer, but the one to the checkout calls it only once the sheet
  // has been up long enough.
  const cerrar = () => setOpen(false)
  // It comes up where "Agregar" was, and whoever wants two presses that twice.
  const recienAbierto = useRecienLlegado(SEGUNDO_TOQUE_MS)
  // An anchor has no `disabled` of its own, so the checkout link is marked with `aria-disabled`
  // and its click prevented; the router's `Link` does not navigate after `preventDefault`. The
  // sheet stays open then, and a later press goes through.
  return (
    <>
      <div className="min-h-0 grow overflow-y-auto overscroll-contain px-5">
        <ul ref={reposarLoMovido} className="divide-y">
          {items.map((linea) => (
            <li key={linea.lineId} className="py-4">
              <Linea linea={linea} />
            </li>
          ))}
        </ul>
        <button
          type="button"
          onClick={clear}
          className="mb-4 min-h-11 text-sm text-muted-foreground underline underline-offset-4 hover:text-foreground"
        >
          Vaciar carrito
        </button>
      </div>
      <footer className="shrink-0 border-t px-5 pt-4 pb-[calc(1rem+env(safe-area-inset-bottom))]">
        {descuento > 0 && (
          <p
            aria-busy={isPlaceholderData}
            className="mb-1 flex justify-between gap-4 text-success aria-busy:opacity-50"
          >
            <span>{motivo}</span>
            <span className="tabular-nums">−{formatearMoneda(descuento)}</span>
          </p>
        )}
        <p className="flex items-baseline justify-between gap-4 text-lg font-semibold">
          <span>Subtotal</span>
          <span className="tabular-nums">{formatearMoneda(subtotal)}</span>
        </p>
        {descuento > 0 && (
          <p
            aria-busy={isPlaceholderData}
            className="mt-1 text-sm text-muted-foreground aria-busy:opacity-50"
          >
            Pagas {formatearMoneda((cotizacion?.subtotal ?? 0) - descuento)} con {motivo} al recoger en
            sucursal.
          </p>
        )}
        <div className="mt-4 grid gap-2">
          {modosDePedir() ? (
            <Link
              to="/checkout"
              aria-disabled={recienAbierto || undefined}
              onClick={(evento) => (recienAbierto ? evento.preventDefault() : cerrar())}
              className="sitio-btn sitio-btn-primario min-h-13"
            >
              Continuar al pedido
            </Link>
          ) : (
            <BotonDePedido disabled>{SIN_PEDIDOS_EN_LINEA}</BotonDePedido>
          )}
          <Link to="/menu" state={DONDE_IBA} onClick={cerrar} className="sitio-btn sitio-btn-contorno">
            {modosDePedir() ? 'Seguir pidiendo' : 'Ver el menú'}
          </Link>
        </div>
      </footer>
    </>
  )
}

/**
 * One line of the cart. The price is shown as the line holds it, not multiplied here: a price of
 * 45 with a quantity of 3 reads as 45 beside a 3.
 */
function Linea({ linea }: { readonly linea: CartLine }) {
  // Both take the `lineId` and not the dish, so only this line is addressed. The minus button does
  // not stop at 1: it then passes 0, and what becomes of the line is left to `setQty`.
  const { setQty, remove } = useCart()
  const { lineId, name, price, quantity, armado_texto, notes } = linea
  return (
    <article aria-label={name} className="flex gap-4">
      <FotoPlatillo platillo={linea} medida={160} className="sitio-r size-18 shrink-0" />
      <div className="min-w-0 grow">
        <div className="flex items-start gap-2">
          <h3 className="grow pt-0.5 leading-snug font-semibold wrap-anywhere">{name}</h3>
          <button
            type="button"
            aria-label="Quitar"
            onClick={() => remove(lineId)}
            className="-mt-2 -mr-3 grid size-11 shrink-0 place-items-center text-muted-foreground hover:text-foreground"
          >
            <X aria-hidden className="size-4.5" />
          </button>
        </div>
        {armado_texto && <p className="text-sm text-muted-foreground">{armado_texto}</p>}
        {notes && <p className="line-clamp-2 text-sm text-muted-foreground italic wrap-anywhere">{notes}</p>}
        <div className="mt-1 flex items-center justify-between gap-3">
          <span className="tabular-nums">{formatearMoneda(price)}</span>
          <span className="-mr-1 flex items-center rounded-full border">
            <button
              type="button"
              aria-label="Menos"
              onClick={() => setQty(lineId, quantity - 1)}
              className={PASO}
            >
              <Minus aria-hidden className="size-4" />
            </button>
            <output className="min-w-6 text-center font-semibold tabular-nums">{quantity}</output>
            <button
              type="button"
              aria-label="Más"
              onClick={() => setQty(lineId, quantity + 1)}
              className={PASO}
            >
              <Plus aria-hidden className="size-4" />
            </button>
          </span>
        </div>
      </div>
    </article>
  )
}

/**
 * Shared by the minus and plus buttons so that they keep the same size. It may stand below its
 * use, since it is read only when a line is drawn, after the module has loaded.
 */
const PASO = 'grid size-11 place-items-center rounded-full hover:bg-accent'
