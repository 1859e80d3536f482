/*
 * Shows the page of one branch, which it looks up by the address among all the public branches.
 * Before drawing, it settles what the address may be: right, right but under another state,
 * unknown, or not yet decidable because the list is still loading. The page itself keeps no state;
 * it passes the branch down to the parts for facade, contact, links and map, and adds the same
 * branch as structured data for search engines. Promotions and delivery appear only where the
 * branch has them.
 */
import { Check, ChevronRight, MapPin, Tag, UtensilsCrossed } from 'lucide-react'
import { Link, Navigate, useParams } from 'react-router'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { Revelar } from '@/core/movimiento/Revelar.tsx'
import { EncabezadoPagina } from '@/site/informacion/EncabezadoPagina.tsx'
import { LecturaFallida } from '@/site/marco/LecturaFallida.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { jsonLdSucursal } from '@/site/seo/jsonLdSucursal.ts'
import { useSeo } from '@/site/seo/useSeo.ts'
import { DatosSucursal } from '@/site/sucursales/DatosSucursal.tsx'
import { EnlacesSucursal } from '@/site/sucursales/EnlacesSucursal.tsx'
import { FachadaSucursal } from '@/site/sucursales/FachadaSucursal.tsx'
import { MapaSucursal } from '@/site/sucursales/MapaSucursal.tsx'
import { seoSucursal, sucursalEn, textoDeEntrega } from '@/site/sucursales/paginaDeSucursal.ts'
import { rutaPaginaSucursal } from '@/site/sucursales/rutaPaginaSucursal.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'
import { useSucursalesPublicas } from '@/site/sucursales/useSucursalesPublicas.ts'

/** All that the restaurant tells of one of its branches. */
export default function SucursalDetalle() {
  const lugar = useParams()
  const { sucursales, cargando, reintentar } = useSucursalesPublicas()
  // Finds nothing as long as the list is empty, so a missing branch means "unknown" only after
  // loading has ended without failure; the order of the returns below rests on this.
  const sucursal = sucursalEn(sucursales, lugar)
  // Called before any return, as hooks must be. The path is built from the branch and not taken
  // from the address, so a visit under the wrong state already names the right page.
  useSeo(
    sucursal
      ? { ...seoSucursal(sucursal), path: rutaPaginaSucursal(sucursal) }
      : { title: '', description: '' },
  )
  // If the branch's estadoSlug is "jalisco" and the address says "sonora", the visitor is sent on
  // to the branch's own path. Replacing keeps the wrong address out of the history, where Back
  // would only lead into the same redirect. It ends because rutaPaginaSucursal is expected to
  // write that same estadoSlug; a path with another one would redirect again and again.
  if (sucursal && sucursal.estadoSlug !== lugar.estado)
    return <Navigate to={rutaPaginaSucursal(sucursal)} replace />
  // A branch that was found is shown whatever else the hook reports, so a failure beside it does
  // not take the page away.
  if (sucursal) return <Pagina sucursal={sucursal} />
  // Comes before the last line, which would otherwise answer a failed reading by sending the
  // visitor off to the list.
  if (reintentar) return <LecturaFallida titulo="No pudimos cargar la sucursal" onReintentar={reintentar} />
  // Only a finished reading may decide that a branch does not exist. Redirecting while it loads
  // would throw a visitor with a good address out to the list.
  return cargando ? <div className="min-h-[50vh]" /> : <Navigate to="/sucursales" replace />
}

function Pagina({ sucursal }: { readonly sucursal: SucursalPublica }) {
  // Services and promotions are plain texts that serve as their own keys, so none may occur twice
  // within its list. For the photo's text, empty parts are left out before joining: with a zone
  // "Centro" and no city it ends in "Centro", without a loose comma.
  const { nombre, zona, ciudad, referencia, descripcion, servicios, promociones } = sucursal
  return (
    <div className="sitio sitio-resplandor min-h-dvh">
      <script
        type="application/ld+json"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: what could end the element is written in another form.
        dangerouslySetInnerHTML={{
          __html: JSON.stringify(jsonLdSucursal(sucursal)).replaceAll('<', '\\u003c'),
        }}
      />
      <EncabezadoPagina
        lema={ciudad ? { Icono: MapPin, texto: ciudad } : undefined}
        titulo={nombre}
        texto={referencia}
      >
        <Camino sucursal={sucursal} />
      </EncabezadoPagina>
      <Contenedor className="grid gap-6 pb-14 lg:grid-cols-2">
        <Revelar className="sitio-tarjeta grid overflow-hidden md:grid-cols-2 lg:col-span-2">
          <div className="relative min-h-64 bg-muted sm:min-h-80">
            <FachadaSucursal
              sucursal={sucursal}
              textoFoto={`Fachada de ${nombre} en ${[zona, ciudad].filter(Boolean).join(', ')}`}
              tituloMapa={`Mapa de ${nombre}`}
              urgente
            />
          </div>
          <div className="flex flex-col justify-center gap-6 p-6 sm:p-8">
            <DatosSucursal sucursal={sucursal} />
            <p className="flex flex-wrap gap-3 max-sm:*:grow">
              <EnlacesSucursal sucursal={sucursal} />
              <Link to="/menu" className="sitio-btn sitio-btn-primario px-5 max-sm:basis-full">
                <UtensilsCrossed aria-hidden />
                Ver menú
              </Link>
            </p>
          </div>
        </Revelar>
        <Revelar className="sitio-tarjeta p-6 sm:p-8">
          <h2 className="sitio-h text-2xl wrap-anywhere">{nombre}</h2>
          <p className="sitio-texto mt-3 text-pretty">{descripcion}</p>
          <h3 className="sitio-h mt-6 text-lg">En esta sucursal</h3>
          <ul className={LISTA}>
            {servicios.map((servicio) => (
              <li key={servicio}>
                <Check aria-hidden />
                {servicio}
              </li>
            ))}
          </ul>
        </Revelar>
        <div className="grid content-start gap-6">
          {promociones.length > 0 && (
            <Revelar className="sitio-tarjeta p-6 sm:p-8">
              <h2 className="sitio-h text-2xl">Promociones aquí</h2>
              <ul className={LISTA}>
                {promociones.map((promocion) => (
                  <li key={promocion}>
                    <Tag aria-hidden />
                    {promocion}
                  </li>
                ))}
              </ul>
            </Revelar>
          )}
          {seOfrece('domicilio', sucursal.slug) && (
            <Revelar className="sitio-tarjeta p-6 sm:p-8">
              <h2 className="sitio-h text-2xl">Servicio a domicilio</h2>
              <p className="sitio-texto mt-3 text-pretty">{textoDeEntrega(sucursal)}</p>
            </Revelar>
          )}
        </div>
        <Revelar className="sitio-r relative h-85 overflow-hidden bg-muted lg:col-span-2 lg:h-105">
          <MapaSucursal sucursal={sucursal} titulo={`Ubicación de ${nombre} en ${zona}`} />
        </Revelar>
      </Contenedor>
    </div>
  )
}

/**
 * Styles rows and icons from the list itself, so an item needs just an icon and its text, without
 * classes of their own.
 */
const LISTA =
  'sitio-texto mt-3 grid gap-2 [&_svg]:mt-1 [&_svg]:size-4.5 [&_svg]:shrink-0 [&_svg]:text-enfasis [&>li]:flex [&>li]:gap-3'

/**
 * The first two steps are links; state and zone are only named.
 */
function Camino({ sucursal: { estado, zona } }: { readonly sucursal: SucursalPublica }) {
  return (
    <nav aria-label="Ruta">
      <ol className="flex flex-wrap items-center gap-x-1.5 text-sm text-muted-foreground [&>li]:flex [&>li]:items-center [&>li]:gap-1.5">
        <li>
          <Link to="/" className={PASO}>
            Inicio
          </Link>
        </li>
        <li>
          <ChevronRight aria-hidden className="size-4" />
          <Link to="/sucursales" className={PASO}>
            Sucursales
          </Link>
        </li>
        <Lugar nombre={estado} />
        <Lugar nombre={zona} />
      </ol>
    </nav>
  )
}

/**
 * The arrow belongs to the item it leads to, so an empty name takes its arrow away with it:
 * without a zone the path simply ends at the state.
 */
function Lugar({ nombre }: { readonly nombre: string }) {
  return (
    nombre && (
      <li>
        <ChevronRight aria-hidden className="size-4" />
        {nombre}
      </li>
    )
  )
}

/**
 * The minimum height gives these small words a taller area to touch than their line of text would
 * have.
 */
const PASO = 'flex min-h-11 items-center underline-offset-4 hover:underline'
