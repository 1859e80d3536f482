import type { Stats } from 'node:fs'
import { stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { Hono } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import type { Ajustes } from '../ajustes.ts'
import { direccionDe, lineaDe } from '../auth/peticion.ts'
import { codificacionPara, comprimir } from '../compresion.ts'
import { archivoDeFuente, hojaDeFuentes } from '../fuentes/hojaDeFuentes.ts'
import { type Contenido, entregar } from '../storage/entrega.ts'
import { Comprimidos } from './comprimidos.ts'
import type { PrimeraVista } from './primeraVista.ts'

interface Archivo {
  readonly ruta: string
  readonly datos: Stats
}

const cabecerasDeTodos = {
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'strict-origin-when-cross-origin',
  // The site editor shows the site in a frame of its own page; nobody else may.
  'content-security-policy': "frame-ancestors 'self'",
}
const deSiempre = 'public, max-age=31536000, immutable'
const trabajador = '/sw'
/** The packaging program leaves more in its folder, with paths of the machine that it ran on. */
const descarga = /^\/descargas\/(latest\.yml|[\w.-]+\.exe(?:\.blockmap)?)$/
const tiposPropios: Readonly<Record<string, string>> = { '.ogg': 'audio/ogg', '.wav': 'audio/wav' }

/** The addresses that show somebody's order to whoever has them: a search engine would show it to everybody. */
const deUnPedido = /^\/(p|seguir)\//i

/** The built client, the same on every host name: the page itself finds out whose it is. */
export function crearEstaticos(ajustes: Ajustes, primeraVista?: PrimeraVista): Hono {
  const comprimidos = new Comprimidos()
  const buscar = (ruta: string) => buscarArchivo(join(ajustes.carpetaCliente, ruta))

  async function enviar(peticion: Request, { ruta, datos }: Archivo, tipo: string, cache: string) {
    const comprimible =
      datos.size > 256 && /^(text\/|image\/svg|application\/(json|manifest|wasm))/.test(tipo)
    const codificacion = comprimible ? codificacionPara(peticion) : undefined
    const marca = `${datos.mtimeMs.toString(36)}-${datos.size.toString(36)}`
    const contenido: Contenido = codificacion
      ? await comprimidos.leer(ruta, marca, codificacion)
      : { ruta, tamano: datos.size }
    return entregar(peticion, contenido, `"${marca}${codificacion ? `-${codificacion}` : ''}"`, {
      ...cabecerasDeTodos,
      'content-type': tipo,
      'cache-control': cache,
      ...(comprimible ? { vary: 'accept-encoding' } : {}),
      ...(codificacion ? { 'content-encoding': codificacion } : {}),
    })
  }

  const rutas = new Hono()
  rutas.get('/fuentes/css2', async (c) => {
    const hoja = await hojaDeFuentes(new URL(c.req.url).searchParams)
    return enviarTexto(c.req.raw, hoja, 'text/css; charset=utf-8', 'public, max-age=86400')
  })
  rutas.get('/fuentes/*', async (c) => {
    const ruta = archivoDeFuente(c.req.path)
    const archivo = ruta && (await buscarArchivo(ruta))
    return archivo ? enviar(c.req.raw, archivo, 'font/woff2', deSiempre) : noHay()
  })
  rutas.get('*', async (c) => {
    const camino = decodificar(c.req.path)
    if (camino === trabajador) {
      const guion = (await buscar('sw')) ?? (await buscar('sw.js'))
      return guion ? enviar(c.req.raw, guion, 'text/javascript; charset=utf-8', 'no-cache') : noHay()
    }
    const descargado = descarga.exec(camino)?.[1]
    if (descargado) {
      const archivo = await buscarArchivo(join(ajustes.carpetaDescargas, descargado))
      return archivo ? enviar(c.req.raw, archivo, 'application/octet-stream', 'no-cache') : noHay()
    }
    const archivo = camino && (await buscar(camino))
    if (archivo) {
      const extension = extname(archivo.ruta).toLowerCase()
      const tipo = getMimeType(archivo.ruta) ?? tiposPropios[extension] ?? 'application/octet-stream'
      return enviar(c.req.raw, archivo, tipo, camino.startsWith('/assets/') ? deSiempre : 'no-cache')
    }
    // A script or picture that is gone must fail as such: a page in its place breaks whoever asked for it.
    if (!camino || /^\/(assets|medios)\//.test(camino) || extname(camino) !== '') return noHay()

    const inicio = await buscar('index.html')
    if (!inicio) return c.text('The client has not been built yet: stop the server and run npm start.', 503)
    // Nameless, whoever loads pages without end would come before all other visitors.
    const red = direccionDe(c)
    const direccion = new URL(c.req.url)
    // The page names its own address, and only what stands in front of this server knows of encryption.
    if (c.req.header('x-forwarded-proto') === 'https') direccion.protocol = 'https:'
    const vestida = await primeraVista?.vestir(inicio.ruta, direccion, red && lineaDe(red))
    const pagina = vestida
      ? await enviarTexto(
          c.req.raw,
          vestida.pagina,
          'text/html; charset=utf-8',
          'no-cache',
          vestida.falta ? 404 : 200,
        )
      : await enviar(c.req.raw, inicio, 'text/html; charset=utf-8', 'no-cache')
    if (deUnPedido.test(camino)) pagina.headers.set('x-robots-tag', 'noindex')
    return pagina
  })
  return rutas
}

/** Sends what was made for this answer alone. */
async function enviarTexto(
  peticion: Request,
  texto: string,
  tipo: string,
  cache: string,
  estado = 200,
): Promise<Response> {
  const codificacion = codificacionPara(peticion)
  const contenido = codificacion
    ? await comprimir(texto, codificacion, 'uno')
    : new Uint8Array(Buffer.from(texto))
  return new Response(peticion.method === 'HEAD' ? null : contenido, {
    status: estado,
    headers: {
      ...cabecerasDeTodos,
      'content-type': tipo,
      'cache-control': cache,
      vary: 'accept-encoding',
      ...(codificacion && { 'content-encoding': codificacion }),
    },
  })
}

const noHay = () => new Response('Not found', { status: 404, headers: cabecerasDeTodos })

async function buscarArchivo(ruta: string): Promise<Archivo | null> {
  const datos = await stat(ruta).catch(() => null)
  return datos?.isFile() ? { ruta, datos } : null
}

/** The path as a file name, or nothing when it could lead out of the client's folder. */
function decodificar(camino: string): string {
  try {
    const decodificado = decodeURIComponent(camino)
    return /(^|[/\\])\.\.([/\\]|$)|\0/.test(decodificado) ? '' : decodificado
  } catch {
    return ''
  }
}
