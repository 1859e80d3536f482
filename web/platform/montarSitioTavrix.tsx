import { createRoot, hydrateRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { ArbolSitioTavrix } from '@/platform/ArbolSitioTavrix.tsx'

/** The platform's own site, which stands without the rest of the client. */
export function montarSitioTavrix(elemento: HTMLElement): void {
  const arbol = (
    <BrowserRouter>
      <ArbolSitioTavrix />
    </BrowserRouter>
  )
  if (elemento.childElementCount > 0) hydrateRoot(elemento, arbol)
  else createRoot(elemento).render(arbol)
}
