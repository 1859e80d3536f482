import { empresaActual, nombreClubLealtad, nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { CONTENIDO_VACIO, type ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'

type Pagina = (ciudad: string, textos: ContenidoEmpresa) => Pick<OpcionesSeo, 'title' | 'description'>

const enCiudad = (ciudad: string) => ciudad && ` en ${ciudad}`
/** Said only where it can be had. */
const aDomicilio = (texto: string) => (seOfrece('domicilio') ? texto : '')
const elRestaurante = () => nombreEmpresa('nuestro restaurante')

const PAGINAS = {
  '/': (ciudad, { seo }) => ({
    title: textoDe(seo?.title),
    description:
      textoDe(seo?.description) ??
      `${nombreEmpresa()}${enCiudad(ciudad)}: pide en línea${aDomicilio(' a domicilio')}${aDomicilio(' o') || ' y'} recoge en sucursal.`,
  }),
  '/menu': (ciudad) => ({
    title: 'Menú',
    description: `Menú completo de ${elRestaurante()}${enCiudad(ciudad)}. Pide ${aDomicilio('a domicilio o recoge') || 'en línea y recoge'} en sucursal.`,
  }),
  '/promociones': () => ({
    title: 'Promociones',
    description: `Promociones de ${elRestaurante()}: ofertas en sucursal${aDomicilio(', a domicilio')} y para recoger.`,
  }),
  '/nosotros': (ciudad) => ({
    title: 'Nosotros',
    description: `Conoce a ${nombreEmpresa('Nosotros')}${enCiudad(ciudad)}: pide en línea ${aDomicilio('y recibe tu pedido a domicilio o recógelo') || 'y recógelo'} en sucursal.`,
  }),
  '/contacto': (ciudad) => ({
    title: 'Contacto',
    description: `Escríbenos y pide en ${elRestaurante()}${ciudad && ` (${ciudad})`}${aDomicilio(' a domicilio o')} para recoger. WhatsApp, teléfono y ubicación aquí.`,
  }),
  '/privacidad': () => ({
    title: 'Aviso de Privacidad',
    description: `Aviso de privacidad de ${nombreEmpresa('este restaurante')}: cómo recabamos, usamos y protegemos tus datos personales al pedir por nuestro sitio y redes sociales.`,
  }),
  '/club': () =>
    !seOfrece('club')
      ? { title: 'Club', description: `${elRestaurante()} no tiene programa de lealtad por ahora.` }
      : {
          title: `${nombreClubLealtad()} | Cashback en cada pedido`,
          description: `Únete gratis a ${nombreClubLealtad()}: te regresamos dinero en cada pedido para usarlo en el siguiente, con más cashback en días especiales, nivel Oro y doble en tu cumpleaños.`,
        },
  '/checkout': () => ({ title: 'Finalizar pedido' }),
} satisfies Record<string, Pagina>

export type RutaConSeo = keyof typeof PAGINAS

export function esRutaConSeo(ruta: string): ruta is RutaConSeo {
  return Object.hasOwn(PAGINAS, ruta)
}

/** What the site's fixed pages say of themselves: for `useSeo`, and for the server, which answers with it. */
export function seoDePagina(ruta: RutaConSeo, textos: ContenidoEmpresa = CONTENIDO_VACIO): OpcionesSeo {
  const pagina: Pagina = PAGINAS[ruta]
  return { ...pagina(empresaActual()?.contact.city?.trim() ?? '', textos), path: ruta }
}
