/*
 * Closes the page with a dark band holding two links, one to sign up and one to the contact part
 * of the company page. The sign-up label comes from the shared wording, so bands that use it stay
 * alike.
 */
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { LLAMADAS_ACCION } from '@/platform/marketing/contenido/navegacionSitio.ts'

export function SeccionLlamadaFinal() {
  return (
    <section className="mx-auto max-w-7xl px-5 pb-20 sm:px-8 lg:pb-32">
      <AparecerAlDesplazar className="sobre-oscuro rounded-4xl bg-noche px-6 py-16 text-center text-white sm:px-12 lg:py-28">
        <h2 className="rotulo-grande mx-auto max-w-4xl">¿Listo para ordenar tu restaurante?</h2>
        <div className="mt-10 flex flex-wrap justify-center gap-3">
          <BotonEnlace a="/registro" grande className="max-sm:w-full">
            {LLAMADAS_ACCION.cierre}
          </BotonEnlace>
          <BotonEnlace a="/empresa#contacto" variante="contornoClaro" grande className="max-sm:w-full">
            Hablar con nosotros
          </BotonEnlace>
        </div>
      </AparecerAlDesplazar>
    </section>
  )
}
