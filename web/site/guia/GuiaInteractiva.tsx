/*
 * Offers a help button on the pages where one orders, opens the menu of guides from it and runs
 * the one chosen. The state has two parts: whether the menu is open, and the steps of the running
 * guide. While there are steps, the tour takes the place of button and menu; closing it clears
 * them and brings both back.
 */
import { CircleHelp } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { haptic } from '@/core/movil/appMovil.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import type { Guia, PasoGuia } from '@/site/guia/Guia.ts'
import { pasosDe } from '@/site/guia/guias.ts'
import { guiaVista, marcarGuiaVista } from '@/site/guia/guiaVista.ts'
import { MenuGuias } from '@/site/guia/MenuGuias.tsx'
import { RecorridoGuia } from '@/site/guia/RecorridoGuia.tsx'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'

/** Shows whoever asks for it how to order. */
export function GuiaInteractiva() {
  const { count, setOpen } = useCart()
  const { user } = useAuth()
  const { pathname } = useLocation()
  const [menu, setMenu] = useState(false)
  const [pasos, setPasos] = useState<readonly PasoGuia[] | null>(null)
  // Made anew on each render, so a running tour is handed the current cart and session.
  const contexto = { carrito: count, sesion: user !== null }

  // Menu and cart are closed first, so that neither stays open over what the tour shows. Marking
  // the guide as seen ends the pulsing ring around the button.
  function empezar(guia: Guia): void {
    setMenu(false)
    setOpen(false)
    marcarGuiaVista()
    // The steps are chosen once, here; a cart that changes later does not alter the list.
    setPasos(pasosDe(guia, contexto))
  }

  if (pasos) return <RecorridoGuia pasos={pasos} contexto={contexto} onCerrar={() => setPasos(null)} />
  // Dish pages match by prefix, the other two exactly.
  const dondeSePide = pathname === '/' || pathname === '/menu' || pathname.startsWith('/producto/')
  return (
    <>
      {dondeSePide && modosDePedir() && (
        <button
          type="button"
          aria-label="¿Necesitas ayuda? Ver guía"
          aria-haspopup="dialog"
          onClick={() => {
            void haptic('light')
            setMenu(true)
          }}
          // In the free part of the site's header. Only a wide screen has room beside the page, where it covers nothing.
          className="absolute top-[calc(--spacing(1.5)+env(safe-area-inset-top))] left-2 grid size-11 place-items-center rounded-full text-enfasis md:top-2.5 md:left-1/2 xl:fixed xl:top-auto xl:bottom-6 xl:left-6 xl:size-12 xl:border xl:bg-background xl:shadow-lg"
        >
          {!guiaVista() && (
            <span
              aria-hidden
              className="absolute inset-0 animate-ping rounded-full border-2 border-enfasis motion-reduce:hidden"
            />
          )}
          <CircleHelp aria-hidden className="size-6" />
        </button>
      )}
      <MenuGuias abierto={menu} onCerrar={() => setMenu(false)} onElegir={empezar} />
    </>
  )
}
