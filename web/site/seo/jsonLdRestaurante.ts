/*
 * Turns a branch into the schema.org record of a restaurant. Address, telephone and picture are
 * made absolute first, since the record is read apart from the page. Unknown values become
 * undefined, which JSON.stringify leaves out.
 */
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { numeroInternacional } from '@/core/texto/numeroInternacional.ts'
import { soloDigitos } from '@/core/texto/telefono.ts'
import { urlBusquedaMapa } from '@/site/mapas.ts'
import { rutaPaginaSucursal } from '@/site/sucursales/rutaPaginaSucursal.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/**
 * A branch has one pair of hours, so opening and closing time are declared for the whole week.
 */
const TODOS_LOS_DIAS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

interface MarcaDelRestaurante {
  readonly name?: string | undefined
  readonly country?: string | undefined
}

/** A branch as search engines read it. What is undefined does not appear in the JSON text. */
export function jsonLdRestaurante(
  sucursal: SucursalPublica,
  origen: string,
  { name, country }: MarcaDelRestaurante,
): Readonly<Record<string, unknown>> {
  // The branch's path begins with a slash, so one at the end of the origin would be doubled.
  const base = origen.replace(/\/$/, '')
  const url = base + rutaPaginaSucursal(sucursal)
  const { telefono, whatsapp, cocina, imagen, lat, lng, abre, cierra } = sucursal
  // With chat number 525501874410, the telephone "55 0187 4410" is its ending, so the chat number
  // serves, country code included. An empty telephone matches too.
  const esElDelChat = whatsapp.endsWith(soloDigitos(telefono))
  // Another telephone needs the country for its international form; where none results, the chat
  // number stands in.
  const numero = (!esElDelChat && numeroInternacional(telefono, country ?? '')) || whatsapp
  return {
    '@context': 'https://schema.org',
    '@type': 'Restaurant',
    '@id': `${url}#restaurant`,
    name: sucursal.nombre,
    description: sucursal.descripcion,
    url,
    telephone: numero ? `+${numero}` : undefined,
    priceRange: '$$',
    servesCuisine: cocina.length > 0 ? cocina : undefined,
    brand: name ? { '@type': 'Brand', name } : undefined,
    image: imagen && urlArchivo(imagen).replace(/^\//, `${base}/`),
    hasMap: urlBusquedaMapa(sucursal.mapsQuery),
    address: {
      '@type': 'PostalAddress',
      streetAddress: sucursal.calle || sucursal.direccion,
      addressLocality: sucursal.ciudad,
      addressRegion: sucursal.estado,
      postalCode: sucursal.cp,
      addressCountry: country || undefined,
    },
    geo: lat && lng ? { '@type': 'GeoCoordinates', latitude: lat, longitude: lng } : undefined,
    areaServed: sucursal.colonias.map((colonia) => ({ '@type': 'Place', name: colonia })),
    openingHoursSpecification:
      abre && cierra
        ? [{ '@type': 'OpeningHoursSpecification', dayOfWeek: TODOS_LOS_DIAS, opens: abre, closes: cierra }]
        : undefined,
  }
}
