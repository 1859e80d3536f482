import { LimiteErrorRuta } from '@/core/pantalla/LimiteErrorRuta.tsx'
import { GuardiaRutaApp } from '@/platform/marketing/marco/GuardiaRutaApp.tsx'
import SitioTavrix from '@/platform/SitioTavrix.tsx'

/** What a page of the platform's site consists of, in the browser and where it is drawn beforehand. */
export function ArbolSitioTavrix() {
  return (
    <LimiteErrorRuta>
      <GuardiaRutaApp>
        <SitioTavrix />
      </GuardiaRutaApp>
    </LimiteErrorRuta>
  )
}
