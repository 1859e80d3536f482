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
import { unirClases } from '@/ui/unirClases.ts'

/** Shows whoever asks for it how to order. */
export function GuiaInteractiva() {
  const { count, setOpen } = useCart()
  const { user } = useAuth()
  const { pathname } = useLocation()
  const [menu, setMenu] = useState(false)
  const [pasos, setPasos] = useState<readonly PasoGuia[] | null>(null)
  const contexto = { carrito: count, sesion: user !== null }

  function empezar(guia: Guia): void {
    setMenu(false)
    setOpen(false)
    marcarGuiaVista()
    setPasos(pasosDe(guia, contexto))
  }

  if (pasos) return <RecorridoGuia pasos={pasos} contexto={contexto} onCerrar={() => setPasos(null)} />
  const enPlatillo = pathname.startsWith('/producto/')
  return (
    <>
      {(enPlatillo || pathname === '/' || pathname === '/menu') && (
        <button
          type="button"
          aria-label="¿Necesitas ayuda? Ver guía"
          aria-haspopup="dialog"
          onClick={() => {
            void haptic('light')
            setMenu(true)
          }}
          className={unirClases(
            'fixed left-4 z-20 grid size-12 place-items-center rounded-full border bg-background text-enfasis shadow-lg md:bottom-6 md:left-6',
            enPlatillo
              ? 'max-md:bottom-[calc(9.75rem+env(safe-area-inset-bottom))]'
              : count > 0
                ? 'max-md:bottom-[calc(9.25rem+env(safe-area-inset-bottom))]'
                : 'max-md:bottom-[calc(5rem+env(safe-area-inset-bottom))]',
          )}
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
