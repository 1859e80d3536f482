/*
 * Keeps a button at the foot of narrow screens with the number of articles and the subtotal, which
 * opens the cart. It also has the dishes that were in the cart at the first render quoted anew,
 * and hands the quote to usePreciosDeHoy.
 */
import { ShoppingBag } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { haptic } from '@/core/movil/appMovil.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { RUTAS_SIN_BARRAS } from '@/site/marco/rutasSinBarras.ts'
import { useCotizacion } from '@/site/pedidos/useCotizacion.ts'
import { usePreciosDeHoy } from '@/site/pedidos/usePreciosDeHoy.ts'

/** What a phone's visitor has chosen so far. A dish's page has its own button in this place. */
export function BarraCarrito() {
  const { items, count, subtotal, setOpen } = useCart()
  // What an earlier visit has left there.
  const [deAntes] = useState(items)
  // deAntes never changes after the first render, so dishes added later do not alter what is
  // quoted here.
  usePreciosDeHoy(deAntes, useCotizacion(deAntes, 'pickup', null))
  const { pathname } = useLocation()
  // This return has to stay below the hooks, which React needs to run in the same order at every
  // render.
  if (count === 0 || pathname.startsWith('/producto/') || RUTAS_SIN_BARRAS.includes(pathname)) return null
  return (
    <div className="fixed inset-x-3 bottom-[calc(--spacing(17)+env(safe-area-inset-bottom))] z-30 animate-subir md:hidden">
      <button
        type="button"
        onClick={() => {
          void haptic('medium')
          setOpen(true)
        }}
        className="sitio-btn sitio-btn-primario min-h-13 w-full justify-start px-5 shadow-lg"
      >
        <ShoppingBag aria-hidden />
        <span className="truncate">
          Ver mi pedido <span className="font-normal">· {cuantos(count, 'artículo')}</span>
        </span>
        <span className="ml-auto tabular-nums">{formatearMoneda(subtotal)}</span>
      </button>
    </div>
  )
}
