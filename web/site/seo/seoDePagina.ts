/*
 * Holds the titles and descriptions of the site's fixed pages, keyed by route. A caller with an
 * arbitrary path narrows it with esRutaConSeo, then seoDePagina runs that route's function with
 * the restaurant's city and texts. The sentences are built on each call, because name, city and
 * ways to order depend on the current restaurant.
 */
import { empresaActual, nombreClubLealtad, nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { CONTENIDO_VACIO, type ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { comoSePide, modosDePedir } from '@/site/pedidos/comoSePide.ts'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'

type Pagina = (ciudad: string, textos: ContenidoEmpresa) => Pick<OpcionesSeo, 'title' | 'description'>

/**
 * Carries its own leading space, so an unknown city leaves no gap in the sentence.
 */
const enCiudad = (ciudad: string) => ciudad && ` en ${ciudad}`
const elRestaurante = () => nombreEmpresa('nuestro restaurante')

/**
 * With "satisfies" each entry is checked as a Pagina while the literal routes survive as keys,
 * from which RutaConSeo is taken.
 */
const PAGINAS = {
  '/': (ciudad, { seo }) => ({
    title: textoDe(seo?.title),
    description:
      textoDe(seo?.description) ??
      `${nombreEmpresa()}${enCiudad(ciudad)}: ${comoSePide('pide en línea a domicilio o recoge en sucursal')}.`,
  }),
  '/menu': (ciudad) => ({
    title: 'Menú',
    description: `Menú completo de ${elRestaurante()}${enCiudad(ciudad)}. ${conMayuscula(comoSePide('pide a domicilio o recoge en sucursal'))}.`,
  }),
  '/promociones': () => ({
    title: 'Promociones',
    description: `Promociones de ${elRestaurante()}: ofertas en sucursal${seOfrece('domicilio') ? ', a domicilio' : ''} y para recoger.`,
  }),
  '/nosotros': (ciudad) => ({
    title: 'Nosotros',
    description: `Conoce a ${nombreEmpresa('Nosotros')}${enCiudad(ciudad)}: ${comoSePide('pide en línea y recibe tu pedido a domicilio o recógelo en sucursal')}.`,
  }),
  '/contacto': (ciudad) => {
    // Empty when nothing can be ordered; the description then invites to a visit instead.
    const modos = modosDePedir()
    const { whatsapp, phone } = empresaActual()?.contact ?? {}
    // WhatsApp and telephone give "WhatsApp, teléfono y ubicación"; with neither, only the
    // location is named.
    const medios = [whatsapp && 'WhatsApp', phone && 'teléfono'].filter(Boolean).join(', ')
    return {
      title: 'Contacto',
      description: `Escríbenos y ${modos ? 'pide' : 'visítanos'} en ${elRestaurante()}${ciudad && ` (${ciudad})`}${modos && ` ${modos}`}. ${conMayuscula(`${medios && `${medios} y `}ubicación`)} aquí.`,
    }
  },
  '/privacidad': () => ({
    title: 'Aviso de Privacidad',
    description: `Aviso de privacidad de ${nombreEmpresa('este restaurante')}: cómo recabamos, usamos y protegemos tus datos personales al pedir por nuestro sitio y redes sociales.`,
  }),
  '/club': () =>
    !seOfrece('club')
      ? { title: 'Club', description: `El club de ${elRestaurante()} abre muy pronto.` }
      : {
          title: `${nombreClubLealtad()} | Cashback en cada pedido`,
          // What else members get is for each restaurant to decide, and stands on the page.
          description: `Únete gratis a ${nombreClubLealtad()}: te regresamos dinero en cada pedido para usarlo en el siguiente.`,
        },
  '/checkout': () => ({ title: 'Finalizar pedido' }),
} satisfies Record<string, Pagina>

type RutaConSeo = keyof typeof PAGINAS

export function esRutaConSeo(ruta: string): ruta is RutaConSeo {
  // Own keys only: with "in", an inherited name such as "toString" would pass for a route.
  return Object.hasOwn(PAGINAS, ruta)
}

/** What the site's fixed pages say of themselves: for `useSeo`, and for the server, which answers with it. */
export function seoDePagina(ruta: RutaConSeo, textos: ContenidoEmpresa = CONTENIDO_VACIO): OpcionesSeo {
  // Widened to the common signature, since the entries declare different parameters and are all
  // called with both.
  const pagina: Pagina = PAGINAS[ruta]
  // An unknown city becomes an empty string, which the sentences test for. The route itself serves
  // as the path, from which the canonical address is made.
  return { ...pagina(empresaActual()?.contact.city?.trim() ?? '', textos), path: ruta }
}
