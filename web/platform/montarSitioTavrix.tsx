import { createRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { LimiteErrorRuta } from '@/core/pantalla/LimiteErrorRuta.tsx'
import SitioTavrix from '@/platform/SitioTavrix.tsx'

/** The platform's own site, which stands without the rest of the client. */
export function montarSitioTavrix(elemento: HTMLElement): void {
  createRoot(elemento).render(
    <BrowserRouter>
      <LimiteErrorRuta>
        <SitioTavrix />
      </LimiteErrorRuta>
    </BrowserRouter>,
  )
}
