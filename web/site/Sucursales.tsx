/*
 * Lists the restaurant's public branches, one card below the other. A single hook brings the list
 * together with its loading and failure state, and the same list feeds the page's description for
 * search engines. Each card shows facade, contact data and outside links, and leads to the
 * branch's own page by an address built from the branch.
 */
import { ArrowRight, MapPin } from 'lucide-react'
import { Link } from 'react-router'
import { Revelar } from '@/core/movimiento/Revelar.tsx'
import { EncabezadoPagina } from '@/site/informacion/EncabezadoPagina.tsx'
import { LecturaFallida } from '@/site/marco/LecturaFallida.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { useSeo } from '@/site/seo/useSeo.ts'
import { DatosSucursal } from '@/site/sucursales/DatosSucursal.tsx'
import { EnlacesSucursal } from '@/site/sucursales/EnlacesSucursal.tsx'
import { FachadaSucursal } from '@/site/sucursales/FachadaSucursal.tsx'
import { rutaPaginaSucursal } from '@/site/sucursales/rutaPaginaSucursal.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'
import { seoDeSucursales } from '@/site/sucursales/seoDeSucursales.ts'
import { useSucursalesPublicas } from '@/site/sucursales/useSucursalesPublicas.ts'
import { Cargando } from '@/ui/Cargando.tsx'

/** The restaurant's branches, and the way to each of them. */
export default function Sucursales() {
  // Loading, failure and cards are drawn independently of each other, not one instead of the
  // other: branches already at hand stay in sight beside a notice. With an empty list and neither
  // of the two, only the heading remains.
  const { sucursales, cargando, reintentar } = useSucursalesPublicas()
  useSeo(seoDeSucursales(sucursales))
  return (
    <div className="sitio sitio-resplandor min-h-dvh">
      <EncabezadoPagina
        lema={{ Icono: MapPin, texto: 'Visítanos' }}
        titulo="Sucursales"
        texto="Ven a vernos: aquí siempre hay lugar para ti, tu familia y tus amigos."
      />
      <Contenedor className="grid gap-6 pb-14">
        {cargando && <Cargando>Cargando sucursales…</Cargando>}
        {reintentar && <LecturaFallida titulo="No pudimos cargar las sucursales" onReintentar={reintentar} />}
        {sucursales.map((sucursal) => (
          <Revelar key={sucursal.slug}>
            <Tarjeta sucursal={sucursal} />
          </Revelar>
        ))}
      </Contenedor>
    </div>
  )
}

/**
 * Draws one branch. The link over the picture works because it follows the facade in the markup
 * and is stretched over the positioned box around both; placed before it, it could end up beneath
 * the map. It is kept from the keyboard and from screen readers, which would otherwise meet the
 * same target once more.
 */
function Tarjeta({ sucursal }: { readonly sucursal: SucursalPublica }) {
  const { nombre } = sucursal
  // Worked out once for picture, name and button, so that the three cannot lead to different
  // places.
  const pagina = rutaPaginaSucursal(sucursal)
  return (
    <article className="sitio-tarjeta grid overflow-hidden md:grid-cols-2">
      <div className="relative min-h-56 bg-muted sm:min-h-72">
        <FachadaSucursal sucursal={sucursal} textoFoto={`Fachada ${nombre}`} tituloMapa={`Mapa ${nombre}`} />
        {/* Lies over the map, which would keep the touch to itself. The name leads to the same page by its text. */}
        <Link to={pagina} tabIndex={-1} aria-hidden className="absolute inset-0" />
      </div>
      <div className="flex flex-col gap-5 p-6 sm:p-8">
        <h2 className="sitio-h text-2xl wrap-anywhere">
          <Link to={pagina} className="hover:text-enfasis">
            {nombre}
          </Link>
        </h2>
        <DatosSucursal sucursal={sucursal} />
        <p className="mt-auto flex flex-wrap gap-3 pt-2 max-sm:*:grow">
          <Link to={pagina} className="sitio-btn sitio-btn-primario px-5 max-sm:basis-full">
            Ver sucursal
            <ArrowRight aria-hidden className="sitio-flecha" />
          </Link>
          <EnlacesSucursal sucursal={sucursal} />
        </p>
      </div>
    </article>
  )
}
