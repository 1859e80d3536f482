/*
 * Shows a map and a card for each place where the restaurant can be found. Branches and the
 * company's own contact address are both turned into Lugar, so the section and TarjetaLugar need
 * not know which source they came from. The contact address is used only once loading is over and
 * there are no branches.
 */
import { Link } from 'react-router'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { numeroDeChat } from '@/core/empresa/numeroDeChat.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { urlBusquedaMapa, urlMapaIncrustado } from '@/site/mapas.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { type DatosDeLugar, DatosSucursal } from '@/site/sucursales/DatosSucursal.tsx'
import { rutaPaginaSucursal } from '@/site/sucursales/rutaPaginaSucursal.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'
import { useSucursalesPublicas } from '@/site/sucursales/useSucursalesPublicas.ts'

/**
 * What a card needs, whatever its source. clave is the React key and must not repeat within the
 * list. An empty whatsapp hides the chat link, and without ruta the name is plain text. busqueda
 * feeds both the map and the directions link.
 */
interface Lugar extends DatosDeLugar {
  readonly clave: string
  readonly nombre: string
  readonly whatsapp: string
  readonly busqueda: string
  readonly ruta?: string
}

/** Where to find the restaurant: its branches, or the address that it gives for itself. */
export function SeccionUbicacion({ datos }: SeccionProps) {
  const { sucursales, cargando } = useSucursalesPublicas()
  const { preview } = useContextoSitio()
  // While loading, the empty branch list is used as it is; otherwise the contact address would
  // show briefly and then be replaced by the branches.
  const lugares = sucursales.length > 0 || cargando ? sucursales.map(lugarDeSucursal) : lugarDeContacto()
  // The map shows the first place only, while the cards show them all.
  const [primero] = lugares
  // With no place yet, loading hides the section even in the preview, so the notice about missing
  // branches does not appear too early.
  if (!primero && (cargando || !preview)) return null
  return (
    <section className="sitio-seccion sitio-banda-alt">
      <Contenedor>
        <EncabezadoSeccion
          kicker="Visítanos"
          titulo={textoDe(datos.titulo) ?? 'Dónde encontrarnos'}
          subtitulo={textoDe(datos.texto)}
        />
        {primero ? (
          <div className="mt-10 grid gap-5 lg:grid-cols-2">
            <iframe
              title={`Mapa de ${primero.nombre}`}
              src={urlMapaIncrustado(primero.busqueda)}
              loading="lazy"
              referrerPolicy="no-referrer-when-downgrade"
              className="sitio-r h-full min-h-70 w-full bg-[hsl(var(--sitio-superficie))]"
            />
            <ul className="grid gap-5">
              {lugares.map((lugar) => (
                <li key={lugar.clave} className="sitio-tarjeta p-6 sm:p-8">
                  <TarjetaLugar lugar={lugar} />
                </li>
              ))}
            </ul>
          </div>
        ) : (
          <div className="mt-10">
            <AvisoVistaPrevia>Aquí aparecerán tus sucursales (Configuración → Sucursales).</AvisoVistaPrevia>
          </div>
        )}
      </Contenedor>
    </section>
  )
}

/**
 * Draws one card. DatosSucursal gets a copy of the place with the phone formatted for reading, and
 * the place itself keeps the number as it came.
 */
function TarjetaLugar({ lugar }: { readonly lugar: Lugar }) {
  const { nombre, telefono, whatsapp, busqueda, ruta } = lugar
  return (
    <>
      <h3 className="sitio-h sitio-h-tarjeta">{ruta ? <Link to={ruta}>{nombre}</Link> : nombre}</h3>
      <DatosSucursal
        sucursal={{ ...lugar, telefono: formatearTelefono(telefono) }}
        className="mt-4 gap-2.5"
      />
      <p className="mt-5 flex flex-wrap gap-x-6">
        <a
          href={urlBusquedaMapa(busqueda)}
          target="_blank"
          rel="noopener noreferrer"
          className="sitio-enlace"
        >
          Cómo llegar
        </a>
        {whatsapp && (
          <a
            href={`https://wa.me/${whatsapp}`}
            target="_blank"
            rel="noopener noreferrer"
            className="sitio-enlace"
          >
            WhatsApp
          </a>
        )}
      </p>
    </>
  )
}

/**
 * Turns a branch into a place, with its slug as the key and a link to its own page. The search
 * text uses || and not ??, so an empty mapsQuery also falls back to the address.
 */
function lugarDeSucursal(sucursal: SucursalPublica): Lugar {
  const { slug, nombre, direccion, horario, telefono, whatsapp, mapsQuery } = sucursal
  return {
    clave: slug,
    nombre,
    direccion,
    horario,
    telefono,
    whatsapp,
    busqueda: mapsQuery || direccion,
    ruta: rutaPaginaSucursal(sucursal),
  }
}

/**
 * Builds a list of one place from the company's contact data, or an empty list when there is no
 * address. It sets no ruta, because this place is not a branch with a page.
 */
function lugarDeContacto(): readonly Lugar[] {
  const empresa = empresaActual()
  // The empty object lets the destructuring work when there is no company or no contact; all four
  // values are then undefined.
  const { address, city, phone, whatsapp } = empresa?.contact ?? {}
  if (!address) return []
  // Address 'A' and city 'B' give 'A, B'; without a city the filter leaves 'A', with no trailing
  // comma.
  const direccion = [address, city].filter(Boolean).join(', ')
  return [
    {
      clave: 'contacto',
      nombre: empresa?.name || 'Visítanos',
      direccion,
      telefono: phone,
      whatsapp: numeroDeChat(whatsapp),
      busqueda: direccion,
    },
  ]
}
