/*
 * Renders two buttons that open in a new tab, one searching the branch on a map and one, only
 * where there is a chat number, opening WhatsApp.
 */
import { Navigation } from 'lucide-react'
import { urlBusquedaMapa } from '@/site/mapas.ts'
import { GlifoWhatsApp } from '@/site/secciones/piezas/GlifoWhatsApp.tsx'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** Lead to the branch, by road or by chat. */
export function EnlacesSucursal({ sucursal }: { readonly sucursal: SucursalPublica }) {
  const { mapsQuery, whatsapp } = sucursal
  return (
    <>
      <a href={urlBusquedaMapa(mapsQuery)} target="_blank" rel="noopener noreferrer" className={BOTON}>
        <Navigation aria-hidden />
        Cómo llegar
      </a>
      {whatsapp && (
        <a href={`https://wa.me/${whatsapp}`} target="_blank" rel="noopener noreferrer" className={BOTON}>
          <GlifoWhatsApp />
          WhatsApp
        </a>
      )}
    </>
  )
}

/**
 * May stand below the component, which reads it only when rendered, after the module has run.
 */
const BOTON = 'sitio-btn sitio-btn-contorno px-4 sm:px-5'
