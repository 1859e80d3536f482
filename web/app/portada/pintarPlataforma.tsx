import { renderToString } from 'react-dom/server'
import { StaticRouter } from 'react-router'
import { ponerMetadatos } from '@/app/portada/ponerCabeza.ts'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { esRutaDeRegistro } from '@/core/dominio/esRutaDeRegistro.ts'
import { esHostPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { tenantPorOmision } from '@/core/dominio/tenantPorOmision.ts'
import { ArbolSitioTavrix } from '@/platform/ArbolSitioTavrix.tsx'
import { etiquetasDePagina, type MetaPagina } from '@/platform/marketing/bloques/etiquetasDePagina.ts'
import { ContextoMeta } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { META_NO_ENCONTRADA, META_PAGINAS } from '@/platform/marketing/contenido/metaPaginas.ts'
import { PREGUNTAS_INICIO } from '@/platform/marketing/contenido/preguntasPlataforma.ts'
import archivo from '@/platform/marketing/fuentes/archivo-latin.woff2?no-inline'
import { paginaDe } from '@/platform/marketing/PaginasSitio.tsx'
import { RUTAS_DIBUJADAS, sinBarraFinal } from '@/platform/marketing/rutasSitio.ts'

interface Dibujo {
  /** What the page's root element holds. */
  readonly contenido: string
  readonly meta: MetaPagina
}

/** A page of the platform's own site as it is first drawn, which is where the browser takes it over. */
async function dibujar(ruta: string): Promise<Dibujo> {
  await paginaDe(ruta).precargar()
  let meta: MetaPagina = {}
  const dibujada = renderToString(
    <ContextoMeta
      value={(pagina) => {
        meta = pagina
      }}
    >
      <StaticRouter location={ruta}>
        <ArbolSitioTavrix />
      </StaticRouter>
    </ContextoMeta>,
  )
  // What it would have the browser fetch first stands before the page itself.
  const contenido = dibujada.replace(/^(<link [^>]*>)+/, '')
  if (contenido.includes('<!--$!-->')) throw new Error(`The platform's page ${ruta} could not be drawn`)
  return { contenido, meta }
}

/** Whether an address shows the platform's own site, by the rule of the page itself. */
export function esDePlataforma({ hostname, search, protocol }: URL): boolean {
  return esHostPlataforma({
    hostname,
    search,
    protocol,
    override: null,
    defaultTenant: tenantPorOmision(),
  })
}

const esDibujada = (camino: string) => RUTAS_DIBUJADAS.some((dibujada) => dibujada === camino)

/** Whether anything stands at this path of the platform's host. */
export const hayEnPlataforma = (ruta: string): boolean =>
  esRutaDeApp(ruta) || esRutaDeRegistro(ruta) || esDibujada(sinBarraFinal(ruta))

/**
 * The start page with one of the platform's pages in it. What only the browser draws is at least named, for shared links
 * and search engines; the application's own paths give null.
 */
export async function pintarPlataforma(html: string, ruta: string, origen: string): Promise<string | null> {
  const camino = sinBarraFinal(ruta)
  if (esRutaDeApp(ruta)) return null
  if (!esDibujada(camino)) {
    const meta = esRutaDeRegistro(ruta) ? META_PAGINAS['/registro'] : META_NO_ENCONTRADA
    return ponerMetadatos(html, etiquetasDePagina(meta, origen, camino))
  }
  const { contenido, meta } = await dibujar(camino)
  const fuentes = [archivo, '/fonts/inter-latin.woff2'].map(
    (fuente) => `<link rel="preload" as="font" type="font/woff2" crossorigin href="${fuente}">`,
  )
  return ponerMetadatos(html, etiquetasDePagina(meta, origen, camino))
    .replace('</head>', () => `${fuentes.join('')}</head>`)
    .replace('<div id="root">', () => `<div id="root">${contenido}`)
}

/** The drawn pages as files of the build, for whoever serves it without this function. */
export async function archivosDePlataforma(): Promise<ReadonlyMap<string, string>> {
  const archivos = new Map<string, string>()
  for (const ruta of RUTAS_DIBUJADAS) {
    archivos.set(`${ruta.slice(1) || 'index'}.html`, (await dibujar(ruta)).contenido)
  }
  const datos = {
    generado: new Date().toISOString(),
    rutas: RUTAS_DIBUJADAS,
    preguntas: PREGUNTAS_INICIO,
  }
  return archivos.set('datos.json', JSON.stringify(datos))
}
