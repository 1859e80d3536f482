import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { matchPath, Route, Routes, StaticRouter } from 'react-router'
import { ponerCabeza, ponerMetadatos, ROBOTS_NO } from '@/app/portada/ponerCabeza.ts'
import { PaginaNoEncontrada } from '@/app/rutas/PaginaNoEncontrada.tsx'
import { PAGINAS_DE_TODOS, RUTAS_DEL_SITIO } from '@/app/rutas/rutasDelSitio.ts'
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
import { PantallaRestauranteNoEncontrado } from '@/core/empresa/proveedor/PantallaRestauranteNoEncontrado.tsx'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { resumirSesion } from '@/core/sesion/EstadoSesion.ts'
import Login from '@/core/sesion/Login.tsx'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { comoContenido } from '@/core/sitio/contenidoGuardado.ts'
import {
  fijarPaginaServida,
  ID_DATOS,
  ID_PRIMERA_VISTA,
  type PaginaServida,
} from '@/core/sitio/paginaServida.ts'
import { coloresDeMarca } from '@/core/tema/coloresDeMarca.ts'
import { estiloSitio } from '@/core/tema/estilosSitio.ts'
import { hojasDeTema } from '@/core/tema/hojasDeTema.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { variablesDeTema } from '@/core/tema/variablesDeTema.ts'
import Cuenta from '@/ordering/Cuenta.tsx'
import { SinPedido } from '@/ordering/checkout/SinPedido.tsx'
import { CartProvider } from '@/site/CartProvider.tsx'
import { ANCLA_CARRITO } from '@/site/carrito/anclaCarrito.ts'
import { tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { temaDelSitio } from '@/site/documento/temaDelSitio.ts'
import { rutaProducto } from '@/site/enlacesSitio.ts'
import { MarcoSitio } from '@/site/marco/MarcoSitio.tsx'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import estilosDeSecciones from '@/site/secciones/sitio.css?inline'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'
import { esRutaConSeo, seoDePagina } from '@/site/seo/seoDePagina.ts'
import { seoDeProducto } from '@/site/seo/seoDeProducto.ts'
import { seoSucursal, sucursalEn } from '@/site/sucursales/paginaDeSucursal.ts'
import { rutaPaginaSucursal } from '@/site/sucursales/rutaPaginaSucursal.ts'
import { seoDeSucursales } from '@/site/sucursales/seoDeSucursales.ts'
import { sucursalesServidas } from '@/site/sucursales/useSucursalesPublicas.ts'
import { Cargando, PaginaCargando } from '@/ui/Cargando.tsx'

await Promise.all(PAGINAS_DE_TODOS.map(({ Pantalla }) => Pantalla.precargar()))

interface ParaNuevos {
  readonly pagina: ReactNode
  /** How the keys end under which a browser keeps what would change the page. */
  readonly sin: string
}

/** Where the staff sign in. The site's frame does not stand around it. */
const ENTRADA = '/pos'

/** Pages drawn for those of whom their browser keeps nothing. `index.html` marks the page of everybody else. */
const PARA_NUEVOS: Readonly<Record<string, ParaNuevos>> = {
  [ENTRADA]: {
    pagina: (
      <>
        {/* Has the server send the dark theme's styles along, which `index.html` puts on. */}
        <template className="dark" />
        <Login />
      </>
    ),
    sin: 'auth-token',
  },
  '/entrar': { pagina: <Cuenta mode="login" />, sin: 'auth-token' },
  '/registro': { pagina: <Cuenta mode="register" />, sin: 'auth-token' },
  '/checkout': { pagina: <SinPedido titulo="Tu carrito está vacío" />, sin: 'cart|pedidos-de-invitado' },
}

/** What stands at an address. */
interface Lugar {
  /** The address by which the page calls itself. Whatever else leads to it, it is drawn once. */
  readonly ruta: string
  /** Whether nothing stands there, so that search engines forget it. */
  readonly falta: boolean
}

const NO_HAY: Lugar = { ruta: '/no-encontrada', falta: true }
/** Those that nobody draws beforehand, and the pages that the frame stands around. */
const RUTAS = [
  ...[ENTRADA, '/registro', '/restablecer', '/seguir/:token?', '/p/:token?', '/entrar'],
  ...RUTAS_DEL_SITIO.map(({ path }) => path),
]

/** Finds the page of a path as the client will, for a restaurant that is there. */
export function lugarDe(camino: string, servida: PaginaServida): Lugar {
  const path = RUTAS.find((una) => matchPath(una, camino))
  switch (path) {
    case undefined:
      return NO_HAY
    case '/producto/:id': {
      const platillo = servida.platillo as ProductoPublico | null
      return platillo
        ? { ruta: rutaProducto(platillo), falta: false }
        : { ruta: '/producto/no-hay', falta: true }
    }
    case '/sucursales/:estado/:sucursal': {
      fijarEmpresaActual(normalizarEmpresa(servida.empresa))
      const sucursal = sucursalEn(sucursalesServidas(servida), matchPath(path, camino)?.params ?? {})
      return sucursal
        ? { ruta: rutaPaginaSucursal(sucursal), falta: false }
        : { ruta: '/sucursales', falta: true }
    }
    // An order's address is the key to it: nothing of it may get into a page that others are shown.
    default:
      return { ruta: path, falta: false }
  }
}

/** A page of a restaurant's site with its name alone, for when it cannot be drawn. */
export function nombrarPagina(html: string, { ruta, falta }: Lugar, servida: PaginaServida): string {
  if (ruta === ENTRADA) return html
  const empresa = normalizarEmpresa(servida.empresa)
  const textos = comoContenido(servida.contenido)
  fijarEmpresaActual(empresa)
  // Whoever is sent the link to an order would read what the platform says of itself.
  const { description } = seoDePagina('/', textos)
  return ponerCabeza(
    html,
    { description, ...seoDe(ruta, servida, textos), falta },
    empresa,
    textos,
    `https://${servida.host}`,
  )
}

/**
 * A page of a restaurant's site as the server answers it: drawn, and with what the client would ask for first, so that a
 * visitor can read it and go on from it before any script has arrived.
 */
export function pintarPagina(
  html: string,
  lugar: Lugar,
  /** `principio`: the first dishes of a menu that is too long to go along. */
  { principio, ...servida }: PaginaServida & { readonly principio?: unknown },
): string {
  const { ruta } = lugar
  const empresa = normalizarEmpresa(servida.empresa)
  const textos = comoContenido(servida.contenido)
  // The site's rules and hooks read them outside components. Nothing else runs until the page is drawn.
  fijarEmpresaActual(empresa)
  fijarPaginaServida(principio ? { ...servida, carta: principio } : servida, ruta)
  try {
    const paraElCliente = principio ? { ...servida, soloPrincipio: true } : servida
    const datos = JSON.stringify(paraElCliente).replaceAll('<', '\\u003c')
    const enElMarco = ruta !== NO_HAY.ruta && ruta !== ENTRADA
    const tema =
      enElMarco && tieneSecciones(textos.sitio) && textos.sitio.tema ? temaDelSitio(textos.sitio) : null
    const vista = primeraVista(
      tema ? variablesDeTema(tema) : coloresDeMarca(empresa?.branding ?? {}),
      <ContextoEmpresa value={valorDe(empresa)}>
        <CartProvider>
          <div
            data-sitio-tema={tema?.id}
            data-sitio-modo={tema?.modo}
            data-sitio-tarjeta={tema ? estiloSitio(tema.id).tarjeta : undefined}
          >
            <CarritoPorAbrir />
            {enElMarco ? (
              <MarcoSitio oscuro={tema?.modo !== 'claro'}>{paginaEn(ruta)}</MarcoSitio>
            ) : (
              paginaEn(ruta)
            )}
          </div>
        </CartProvider>
      </ContextoEmpresa>,
      ruta,
    )
    return conVista(
      nombrarPagina(html, lugar, servida),
      ruta,
      `${vista}<script type="application/json" id="${ID_DATOS}">${datos}</script>`,
      { tema, fondo: fondoDe(tema, enElMarco) },
    )
  } finally {
    fijarPaginaServida(null)
  }
}

/** Where staff sign in under the platform's own address: whose they are is known only then. */
export function pintarEntrada(html: string): string {
  fijarEmpresaActual(null)
  const vista = primeraVista(
    [],
    <ContextoEmpresa value={valorDe(null)}>{paginaEn(ENTRADA)}</ContextoEmpresa>,
    ENTRADA,
  )
  return conVista(html, ENTRADA, vista, { tema: null, fondo: '' })
}

interface Aspecto {
  readonly tema: TemaSitio | null
  readonly fondo: string
}

function conVista(html: string, ruta: string, vista: string, { tema, fondo }: Aspecto): string {
  const sin = PARA_NUEVOS[ruta]?.sin
  // Given as a function, because a text from people may hold what `replace` takes for a pattern.
  return (
    html
      // The server keeps what the page needs of the marked one. Gone with the view, it would have a phone work out all
      // styles anew.
      .replace('</head>', () => `<style data-entera>${estilosDeSecciones}</style>${fuentesDe(tema)}</head>`)
      .replace('<html', () => `<html ${sin ? `data-sin="${sin}" ` : ''}${fondo}`)
      .replace('<div id="root">', () => `${vista}<div id="root">`)
  )
}

/** The answer under a host that no restaurant has, or no longer. */
export function pintarSinRestaurante(html: string): string {
  const vista = primeraVista([], <PantallaRestauranteNoEncontrado />, '/')
  return ponerMetadatos(html, {
    titulo: 'Restaurante no encontrado',
    etiquetas: [ROBOTS_NO],
    canonica: undefined,
  }).replace('<div id="root">', () => `${vista}<div id="root">`)
}

/** Answers whoever presses the cart before the scripts have run: the browser itself shows what an address points at. */
const CarritoPorAbrir = () => (
  <div
    id={ANCLA_CARRITO.slice(1)}
    className="fixed inset-0 z-50 hidden place-content-center bg-popover text-popover-foreground target:grid"
  >
    <Cargando>Abriendo tu pedido…</Cargando>
  </div>
)

/** What only this visitor's browser knows, such as his order, comes with the client. */
function paginaEn(ruta: string): ReactNode {
  if (ruta === NO_HAY.ruta) return <PaginaNoEncontrada />
  const publica = PAGINAS_DE_TODOS.find(({ path }) => matchPath(path, ruta))
  const paraNuevos = PARA_NUEVOS[ruta]
  if (paraNuevos) {
    return (
      <>
        <div className="grid in-data-conocido:hidden">{paraNuevos.pagina}</div>
        {ruta !== ENTRADA && (
          <div className="hidden in-data-conocido:block">
            <PaginaCargando />
          </div>
        )}
      </>
    )
  }
  if (!publica) return <PaginaCargando />
  return (
    <Routes>
      <Route path={publica.path} element={<publica.Pantalla />} />
    </Routes>
  )
}

function seoDe(ruta: string, servida: PaginaServida, textos: ContenidoEmpresa): OpcionesSeo {
  if (ruta === NO_HAY.ruta) return { title: 'Esta página no existe' }
  if (esRutaConSeo(ruta)) return seoDePagina(ruta, textos)
  if (ruta.startsWith('/producto/')) return seoDeProducto(servida.platillo as ProductoPublico | null)
  const sucursales = sucursalesServidas(servida)
  if (ruta === '/sucursales') return seoDeSucursales(sucursales)
  const sucursal = sucursales.find((una) => rutaPaginaSucursal(una) === ruta)
  return sucursal ? { ...seoSucursal(sucursal), path: ruta } : {}
}

/** The page's ground, which the browser may paint before it has read the rest. */
function fondoDe(tema: TemaSitio | null, enElMarco: boolean): string {
  if (tema) return `style="--background: ${new Map(variablesDeTema(tema)).get('--background')}"`
  return enElMarco ? 'data-sitio-modo="oscuro"' : ''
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

const valorDe = (empresa: Empresa | null): ValorEmpresa => ({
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
})

/** All that belongs to the first view lies in one element, and goes with it. */
function primeraVista(variables: ReturnType<typeof coloresDeMarca>, pagina: ReactNode, ruta: string): string {
  const consultas = new QueryClient()
  // Whoever has signed in goes on to his work, past pages that would leave the view in place. And in the dark theme a
  // restaurant may have another logo.
  const deEntrada =
    ruta === ENTRADA
      ? `.dark #${ID_PRIMERA_VISTA} main img { visibility: hidden } :root:not([data-conocido])`
      : ''
  const estilos = `
    :root { ${variables.map(([nombre, color]) => (color ? `${nombre}: ${color};` : '')).join(' ')} }
    ${deEntrada} #root { position: absolute; inset: 0 0 auto; height: 0; overflow: hidden; visibility: hidden }`
  const dibujada = renderToStaticMarkup(
    <QueryClientProvider client={consultas}>
      <StaticRouter location={ruta}>
        <ContextoSesion value={NADIE}>{pagina}</ContextoSesion>
      </StaticRouter>
    </QueryClientProvider>,
  )
  consultas.clear()
  // The pictures that it would have the browser fetch before all else keep the page itself waiting.
  const vista = dibujada
    .replace(/^(<link [^>]*>)+/, '')
    // Sends nothing by itself: where scripts are switched off, a password would get into the address.
    .replaceAll('<form ', '<form method="dialog" ')
  return `<div id="${ID_PRIMERA_VISTA}"><style>${estilos.replaceAll('</', '<\\/')}</style>${vista}</div>`
}

/** Who has signed in is known to the browser alone. */
const NADIE: ValorSesion = {
  ...resumirSesion({ fase: 'cerrada' }),
  signIn: async () => ({ error: null }),
  signOut: async () => {},
}
