import { useEffect } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { esRutaDeRegistro } from '@/core/dominio/esRutaDeRegistro.ts'
import { BarraLlamadaMovil } from '@/platform/marketing/marco/BarraLlamadaMovil.tsx'
import { CabeceraSitio } from '@/platform/marketing/marco/CabeceraSitio.tsx'
import { PieSitio } from '@/platform/marketing/marco/PieSitio.tsx'
import { PaginasSitio } from '@/platform/marketing/PaginasSitio.tsx'

/** The page has to stand first: what is hidden until it is scrolled to moves in the same moment. */
const ESPERA_ANCLA_MS = 80

/** The platform's own site: its header and footer around the page of the address. */
export default function SitioTavrix() {
  const { pathname, hash } = useLocation()
  const navegacion = useNavigationType()

  // A restaurant that was open in this document before would tint the site.
  useEffect(() => void document.documentElement.style.removeProperty('--primary'), [])

  // The other pages see to it themselves.
  useEffect(() => {
    if (pathname !== '/') return
    if (!hash) {
      if (navegacion !== 'POP') window.scrollTo(0, 0)
      return
    }
    const espera = setTimeout(
      () => document.getElementById(hash.slice(1))?.scrollIntoView({ block: 'start' }),
      ESPERA_ANCLA_MS,
    )
    return () => clearTimeout(espera)
  }, [pathname, hash, navegacion])

  return (
    <div data-tavrix className="sobre-claro">
      <CabeceraSitio />
      <PaginasSitio />
      {!esRutaDeRegistro(pathname) && (
        <>
          <PieSitio />
          <BarraLlamadaMovil />
        </>
      )}
    </div>
  )
}
