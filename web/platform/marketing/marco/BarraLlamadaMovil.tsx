/*
 * Keeps a sign-up button and a support button at the bottom of small screens during the middle
 * stretch of a page. The scroll position, read through `useDesplazado`, decides whether the bar
 * slides in. While it is out of view it stays mounted but `inert`, so its links take no focus or
 * clicks.
 */
import { clsx } from 'clsx'
import { Mail, MessageCircle } from 'lucide-react'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { enlaceChatSoporte, enlaceCorreoSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'
import { useDesplazado } from '@/platform/marketing/marco/useDesplazado.ts'

/** After the first view, which has the same button, and before the end of the page, which has it again. */
const entreLosExtremos = () =>
  window.scrollY > 560 && document.documentElement.scrollHeight - window.scrollY - window.innerHeight > 900

export function BarraLlamadaMovil() {
  // With a page 3000 px high and a window of 800 px, the bar shows from just past 560 until just
  // before 1300, as 3000 - 1300 - 800 is exactly 900.
  const visible = useDesplazado(entreLosExtremos)
  // Without a chat link, the icon, label, target and address all switch to mail together.
  const chat = enlaceChatSoporte('Hola, quiero conocer Tavrix para mi restaurante.')
  return (
    <aside
      aria-label="Empieza con Tavrix"
      inert={!visible}
      className={clsx(
        'fixed inset-x-0 bottom-0 z-30 flex gap-2.5 border-border border-t bg-white/95 px-4 pt-3 pb-[calc(0.75rem+env(safe-area-inset-bottom))] backdrop-blur-md transition-transform duration-300 md:hidden',
        !visible && 'translate-y-full',
      )}
    >
      <BotonEnlace a="/registro" className="min-h-12 flex-1">
        {LLAMADAS_ACCION.principal}
      </BotonEnlace>
      <BotonEnlace
        a={chat ?? enlaceCorreoSoporte('Quiero conocer Tavrix')}
        target={chat ? '_blank' : undefined}
        rel="noreferrer"
        variante="contorno"
        className="w-12 px-0!"
        aria-label={chat ? 'Escríbenos por WhatsApp' : 'Escríbenos por correo'}
      >
        {chat ? <MessageCircle aria-hidden /> : <Mail aria-hidden />}
      </BotonEnlace>
    </aside>
  )
}
