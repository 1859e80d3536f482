import { BotonCta } from '@/site/secciones/piezas/BotonCta.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** Keeps the place of a page of the site that is still being made, and leads a visitor on. */
export function PaginaProxima({ titulo }: { readonly titulo: string }) {
  return (
    <Contenedor angosto className="sitio py-20 text-center">
      <h1 className="sitio-h sitio-h-seccion">{titulo}</h1>
      <p className="sitio-texto mt-4 mb-8 text-lg text-pretty">
        Estamos preparando esta página. Muy pronto estará lista.
      </p>
      <BotonCta cta="whatsapp" />
    </Contenedor>
  )
}
