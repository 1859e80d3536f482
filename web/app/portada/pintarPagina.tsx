import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import type { ComponentType, ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { StaticRouter } from 'react-router'
import { ponerCabeza } from '@/app/portada/ponerCabeza.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import {
  fijarEmpresaActual,
  localeEmpresa,
  monedaEmpresa,
  nombreClubLealtad,
  zonaHorariaEmpresa,
} from '@/core/empresa/empresaActual.ts'
import { normalizarEmpresa } from '@/core/empresa/proveedor/normalizarEmpresa.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { resumirSesion } from '@/core/sesion/EstadoSesion.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { comoContenido } from '@/core/sitio/contenidoGuardado.ts'
import { ID_DATOS, ID_PRIMERA_VISTA, type PaginaServida } from '@/core/sitio/paginaServida.ts'
import { CLAVE_CONTENIDO } from '@/core/sitio/useContenidoEmpresa.ts'
import { coloresDeMarca } from '@/core/tema/coloresDeMarca.ts'
import { estiloSitio } from '@/core/tema/estilosSitio.ts'
import { hojasDeTema } from '@/core/tema/hojasDeTema.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { variablesDeTema } from '@/core/tema/variablesDeTema.ts'
import { CartProvider } from '@/site/CartProvider.tsx'
import { tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { temaDelSitio } from '@/site/documento/temaDelSitio.ts'
import { MarcoSitio } from '@/site/marco/MarcoSitio.tsx'
import { claveDeCarta } from '@/site/menu/cartaDelSitio.ts'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import PaginaInicio from '@/site/PaginaInicio.tsx'
import PaginaMenu from '@/site/PaginaMenu.tsx'
import estilosDeSecciones from '@/site/secciones/sitio.css?inline'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'
import { esRutaConSeo, seoDePagina } from '@/site/seo/seoDePagina.ts'
import { seoDeProducto } from '@/site/seo/seoDeProducto.ts'
import { rutaPaginaSucursal, seoSucursal } from '@/site/sucursales/paginaDeSucursal.ts'
import { seoDeSucursales } from '@/site/sucursales/seoDeSucursales.ts'
import { sucursalesServidas } from '@/site/sucursales/useSucursalesPublicas.ts'

const SUCURSALES = '/sucursales'

/**
 * The page as the server answers it: with what the client would ask for first, and the home already drawn, so that a
 * visitor sees the restaurant before any script has arrived.
 */
export function pintarPagina(html: string, ruta: string, servida: PaginaServida): string {
  const empresa = normalizarEmpresa(servida.empresa)
  const textos = comoContenido(servida.contenido)
  // The rules of the site read it outside components. Nothing else runs until the page is drawn.
  fijarEmpresaActual(empresa)
  const datos = JSON.stringify(servida).replaceAll('<', '\\u003c')
  const partes = [`<script type="application/json" id="${ID_DATOS}">${datos}</script>`]
  const tema = tieneSecciones(textos.sitio) && textos.sitio.tema ? temaDelSitio(textos.sitio) : null
  const Pagina = DIBUJADAS[ruta]
  if (Pagina) {
    partes.push(primeraVista({ empresa, textos, tema, carta: servida.carta, ruta }, <Pagina />))
  }
  // Given as a function, because a text from people may hold what `replace` takes for a pattern.
  return ponerCabeza(html, seoDe(ruta, servida, textos), empresa, textos, `https://${servida.host}`)
    .replace('</head>', () => `${fuentesDe(tema)}</head>`)
    .replace('<html', tema ? '<html' : '<html data-sitio-modo="oscuro"')
    .replace('<div id="root">', () => `${partes.join('')}<div id="root">`)
}

function seoDe(ruta: string, servida: PaginaServida, textos: ContenidoEmpresa): OpcionesSeo {
  if (esRutaConSeo(ruta)) return seoDePagina(ruta, textos)
  if (servida.platillo) return seoDeProducto(servida.platillo as ProductoPublico)
  const sucursales = sucursalesServidas(servida)
  if (ruta === SUCURSALES) return seoDeSucursales(sucursales)
  const sucursal = sucursales.find(({ slug }) => ruta.endsWith(`/${slug}`))
  return sucursal ? { ...seoSucursal(sucursal), path: rutaPaginaSucursal(sucursal) } : {}
}

/** Asks for the page's fonts before anything is known of its texts: they would come after them and move them. */
function fuentesDe(tema: TemaSitio | null): string {
  const variables = tema && new Map(variablesDeTema(tema))
  const familias = ['--sitio-fuente-titulos', '--sitio-fuente-texto'].map((una) => variables?.get(una))
  const delCliente = ['Inter', 'Sora'].filter((fuente) =>
    familias.some((familia) => !familia || familia.startsWith(`'${fuente}'`)),
  )
  return [
    ...delCliente.map(
      (fuente) =>
        `<link rel="preload" as="font" type="font/woff2" crossorigin href="/fonts/${fuente.toLowerCase()}-latin.woff2">`,
    ),
    // In this form the server finds them, and writes the rules themselves in their place.
    ...(tema ? hojasDeTema(tema) : []).map(
      (hoja) => `<link rel="stylesheet" data-hoja="${hoja}" href="${hoja}">`,
    ),
  ].join('')
}

/** Which of a restaurant's pages differ in the server's answer; all others are answered alike. */
export function paginaPropia(ruta: string): string {
  return esRutaConSeo(ruta) || ruta === SUCURSALES ? ruta : ''
}

/** The pages by which visitors come, and which are worth drawing beforehand. */
const DIBUJADAS: Readonly<Record<string, ComponentType>> = { '/': PaginaInicio, '/menu': PaginaMenu }

interface LoSabido {
  readonly empresa: Empresa | null
  readonly textos: ContenidoEmpresa
  readonly tema: TemaSitio | null
  readonly carta: unknown
  readonly ruta: string
}

/** All that belongs to the first view lies in one element, and goes with it. */
function primeraVista({ empresa, textos, tema, carta, ruta }: LoSabido, pagina: ReactNode): string {
  const consultas = new QueryClient()
  consultas.setQueryData([CLAVE_CONTENIDO, empresa?.id], textos)
  if (carta) consultas.setQueryData(claveDeCarta(empresa?.id ?? null), carta)
  const valor: ValorEmpresa = {
    company: empresa,
    branding: empresa?.branding ?? {},
    contact: empresa?.contact ?? {},
    timezone: zonaHorariaEmpresa(),
    locale: localeEmpresa(),
    currency: monedaEmpresa(),
    loyaltyName: nombreClubLealtad(),
    formatMoney: formatearMoneda,
    formatDate: formatearFecha,
    loading: false,
    refresh: async () => {},
  }
  const variables = tema ? variablesDeTema(tema) : coloresDeMarca(empresa?.branding ?? {})
  const estilos = `${estilosDeSecciones}
    :root { ${variables.map(([nombre, color]) => (color ? `${nombre}: ${color};` : '')).join(' ')} }
    #root { position: absolute; inset: 0 0 auto; height: 0; overflow: hidden; visibility: hidden }`
  const vista = renderToStaticMarkup(
    <QueryClientProvider client={consultas}>
      <StaticRouter location={ruta}>
        <ContextoSesion value={NADIE}>
          <ContextoEmpresa value={valor}>
            <CartProvider>
              <div
                data-sitio-tema={tema?.id}
                data-sitio-modo={tema?.modo}
                data-sitio-tarjeta={tema ? estiloSitio(tema.id).tarjeta : undefined}
              >
                <MarcoSitio oscuro={tema?.modo !== 'claro'}>{pagina}</MarcoSitio>
              </div>
            </CartProvider>
          </ContextoEmpresa>
        </ContextoSesion>
      </StaticRouter>
    </QueryClientProvider>,
  )
  consultas.clear()
  return `<div id="${ID_PRIMERA_VISTA}"><style>${estilos.replaceAll('</', '<\\/')}</style>${vista}</div>`
}

/** Who has signed in is known to the browser alone. */
const NADIE: ValorSesion = {
  ...resumirSesion({ fase: 'cerrada' }),
  signIn: async () => ({ error: null }),
  signOut: async () => {},
}
