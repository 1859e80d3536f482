/*
 * Opens the page with the main heading, the sign-up link, an optional chat link and a picture of
 * the product. A coloured block lies behind the content: a strip along the bottom on narrow
 * windows, and the right side from `lg` up, starting 2rem past the middle.
 */
import { ArrowRight, MessageCircle } from 'lucide-react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { MaquetaProducto } from '@/platform/marketing/bloques/MaquetaProducto.tsx'
import { enlaceChatSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'

export function SeccionPortada() {
  // The text is handed over for the chat link to carry. When the result is falsy the chat button
  // isn't rendered, and sign-up stands alone.
  const chat = enlaceChatSoporte('Hola, quiero conocer Tavrix para mi restaurante.')
  // The hidden ": " separates the pill from the headline for screen readers, since both are in the
  // same `h1` and would otherwise run together.
  return (
    // Begins behind the header, so that its colour reaches the top of the window.
    <section className="relative -mt-18 overflow-hidden pt-18">
      <div
        aria-hidden
        className="absolute inset-x-0 bottom-0 h-64 bg-brasa lg:inset-y-0 lg:left-[calc(50%+2rem)] lg:h-auto"
      />
      <div className="relative mx-auto grid max-w-7xl grid-cols-1 items-center gap-14 px-5 pt-10 pb-14 sm:px-8 lg:grid-cols-2 lg:gap-0 lg:pt-16 lg:pb-24">
        <AparecerAlDesplazar inmediato className="lg:pr-8">
          <h1>
            <span className="inline-block rounded-full bg-noche px-4 py-2 font-sans font-semibold text-sm text-white leading-none tracking-normal">
              Punto de venta para restaurantes
            </span>
            <span className="sr-only">: </span>
            <span className="rotulo-grande mt-6 block">
              Cobra, cocina, vende en línea{' '}
              <em className="relative inline-block whitespace-nowrap not-italic">
                sin comisiones
                <Subrayado />
              </em>
            </span>
          </h1>
          <p className="mt-9 max-w-[42ch] text-lg text-muted-foreground leading-relaxed sm:text-xl sm:leading-relaxed">
            La caja, las mesas, la cocina, los pedidos de tu propia página y el reparto con seguimiento, en un
            solo sistema. Y si se va el internet, la caja sigue cobrando.
          </p>
          <div className="mt-9 flex flex-wrap gap-3">
            <BotonEnlace a="/registro" grande>
              {LLAMADAS_ACCION.principal}
              <ArrowRight aria-hidden />
            </BotonEnlace>
            {chat && (
              <BotonEnlace a={chat} target="_blank" rel="noreferrer" variante="contorno" grande>
                <MessageCircle aria-hidden />
                Escríbenos por WhatsApp
              </BotonEnlace>
            )}
          </div>
        </AparecerAlDesplazar>
        <AparecerAlDesplazar inmediato className="lg:-ml-4 xl:-mr-6">
          <MaquetaProducto />
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}

/**
 * A hand-drawn underline made of a single stroke that runs right and then doubles back. It is
 * placed against the `em` around it, which must stay `relative` and unbroken for the line to span
 * its words.
 */
function Subrayado() {
  // `preserveAspectRatio="none"` stretches the drawing to the words' width, and
  // `non-scaling-stroke` keeps the line's thickness even despite that. Heights are in `em`, so
  // they follow the headline's size.
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 300 20"
      preserveAspectRatio="none"
      className="absolute inset-x-0 -bottom-[0.14em] h-[0.2em] w-full text-brasa"
    >
      <path
        d="M4 13C62 5 146 3 296 8 214 8 128 11 74 17"
        fill="none"
        stroke="currentColor"
        strokeWidth="5"
        strokeLinecap="round"
        strokeLinejoin="round"
        vectorEffect="non-scaling-stroke"
      />
    </svg>
  )
}
