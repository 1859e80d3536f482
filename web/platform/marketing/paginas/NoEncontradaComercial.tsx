/*
 * Draws the page for an address that leads nowhere, with three ways out: the home page, the
 * features and the sign-up.
 */
import { ArrowRight } from 'lucide-react'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { META_NO_ENCONTRADA } from '@/platform/marketing/contenido/metaPaginas.ts'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'

export function NoEncontradaComercial() {
  // Its metadata is a constant apart from the table by path, since this page answers for no path
  // of its own.
  useMetaPagina(META_NO_ENCONTRADA)
  // The big number is `content` of a `::before` in the class list and the div has no children, so
  // a change to it is made in the class. The label of the last button is shared with the features
  // page.
  return (
    <main className="mx-auto grid max-w-4xl justify-items-center px-5 pt-12 pb-24 text-center sm:px-8 lg:pb-32">
      {/* Faint as it is, no text for a search or a screen reader: the heading says it. */}
      <div
        aria-hidden
        className="font-display font-extrabold text-[clamp(9rem,32vw,20rem)] text-marino/10 leading-[0.85] before:content-['404']"
      />
      <h1 className="rotulo -mt-4 text-noche">Esta página no existe</h1>
      <p className="mt-5 text-lg text-muted-foreground">
        Puede que el enlace esté mal escrito o que la página se haya movido.
      </p>
      <div className="mt-10 flex flex-wrap justify-center gap-3">
        <BotonEnlace a="/" grande>
          Ir al inicio
        </BotonEnlace>
        <BotonEnlace a="/funciones" variante="contorno" grande>
          Ver funciones
        </BotonEnlace>
        <BotonEnlace a="/registro" variante="discreto" grande>
          {LLAMADAS_ACCION.principal}
          <ArrowRight aria-hidden />
        </BotonEnlace>
      </div>
    </main>
  )
}
