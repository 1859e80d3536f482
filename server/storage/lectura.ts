import type { Context } from 'hono'
import type { Archivos } from './contexto.ts'
import { quienPide } from './contexto.ts'
import { entregar } from './entrega.ts'
import { objetoAusente } from './errores.ts'
import { leerMedidas } from './medidas.ts'
import { buscarObjeto, buscarPublico, type Lugar, type Objeto } from './registro.ts'

/** How a reader comes to a file: its bucket is open, a link was signed, or the policies let the caller in. */
export type Acceso = 'public' | 'sign' | 'authenticated'

interface Abierto {
  readonly objeto: Objeto
  /** The rendition that a signed link stands for. */
  readonly medidas?: unknown
}

export async function entregarObjeto(archivos: Archivos, c: Context, acceso: Acceso): Promise<Response> {
  const { objeto } = await abrir(archivos, c, acceso, 'object')
  return enviar(archivos, c, acceso, objeto)
}

export async function entregarImagen(archivos: Archivos, c: Context, acceso: Acceso): Promise<Response> {
  const { objeto, medidas } = await abrir(archivos, c, acceso, 'render/image')
  const { mimetype } = objeto.metadata
  // A vector drawing has no size to cut down.
  if (/^image\/svg\+xml/i.test(mimetype)) return enviar(archivos, c, acceso, objeto)
  const imagen = await archivos.imagenes.preparar(
    {
      version: objeto.version,
      ruta: archivos.almacen.ruta(objeto.version),
      tipo: mimetype,
      // The first folder is the restaurant's.
      casa: objeto.name.split('/', 1)[0] ?? '',
    },
    leerMedidas(acceso === 'sign' ? Object(medidas) : c.req.query()),
    /image\/webp/.test(c.req.header('accept') ?? ''),
  )
  return entregar(c.req.raw, imagen.archivo, imagen.etiqueta, {
    ...cabeceras(objeto, acceso, imagen.tipo, c.req.query('download')),
    vary: 'accept',
  })
}

async function enviar(archivos: Archivos, c: Context, acceso: Acceso, objeto: Objeto): Promise<Response> {
  const { eTag, size, mimetype } = objeto.metadata
  const contenido = { ruta: archivos.almacen.ruta(objeto.version), tamano: size }
  return entregar(c.req.raw, contenido, eTag, cabeceras(objeto, acceso, mimetype, c.req.query('download')))
}

async function abrir(
  archivos: Archivos,
  c: Context,
  acceso: Acceso,
  servicio: 'object' | 'render/image',
): Promise<Abierto> {
  const lugar = lugarDe(c)
  switch (acceso) {
    case 'public':
      return { objeto: exigir(await buscarPublico(archivos.base, lugar)) }
    case 'sign': {
      const datos = await archivos.enlaces.abrir(
        `/${servicio}/sign/${lugar.cubo}/${lugar.nombre}`,
        c.req.query('token'),
      )
      return { objeto: exigir(await buscarObjeto(archivos.base, lugar)), medidas: datos.medidas }
    }
    case 'authenticated':
      return { objeto: await leerObjeto(archivos, c, lugar) }
  }
}

export function lugarDe(c: Context): Lugar {
  return { cubo: c.req.param('cubo') ?? '', nombre: c.req.param('nombre') ?? '' }
}

/** The file as its caller may see it. What lies in an open bucket is everybody's. */
export async function leerObjeto(archivos: Archivos, c: Context, lugar: Lugar): Promise<Objeto> {
  const persona = await quienPide(archivos, c)
  const publico = await buscarPublico(archivos.base, lugar)
  return exigir(publico ?? (await persona.actuar((tx) => buscarObjeto(tx, lugar))))
}

function exigir(objeto: Objeto | undefined): Objeto {
  if (!objeto) throw objetoAusente()
  return objeto
}

const documentoActivo = /^(text\/html|application\/xhtml\+xml|(text|application)\/xml)\b/i
const inerte = /^(image\/(?!svg)|video\/|audio\/|font\/|application\/pdf\b)/i

/** Files are served on the site's own origin: whatever a browser would run is shut in a sandbox. */
function cabeceras(
  objeto: Objeto,
  acceso: Acceso,
  tipo: string,
  descarga: string | undefined,
): Record<string, string> {
  const { cacheControl } = objeto.metadata
  const forma = descarga === undefined && !documentoActivo.test(tipo) ? 'inline' : 'attachment'
  return {
    'content-type': /^[\w.+-]+\/[\w.+-]+([ \t]*;[\w \t.=+"-]*)?$/.test(tipo)
      ? tipo
      : 'application/octet-stream',
    'x-content-type-options': 'nosniff',
    'last-modified': new Date(objeto.metadata.lastModified).toUTCString(),
    // A shared tablet must not show the last person's files to the next one.
    'cache-control': {
      public: cacheControl,
      sign: `private, ${cacheControl}`,
      authenticated: 'private, no-cache',
    }[acceso],
    ...(inerte.test(tipo)
      ? {}
      : {
          'content-security-policy':
            "sandbox; default-src 'none'; img-src data:; style-src 'unsafe-inline'; font-src data:",
        }),
    'content-disposition': `${forma}; filename*=UTF-8''${codificar(conSuTerminacion(descarga || nombreCorto(objeto), tipo))}`,
  }
}

const terminaciones = /\.(png|jpe?g|gif|webp|avif|bmp|tiff?|hei[cf]|svg|ico|pdf)$/i

/**
 * Strangers choose names and links: a program that was stored as a picture would be saved as one that runs, and so would
 * a page as a drawing. Browsers ask for the name also where they save a kind that they cannot show.
 */
function conSuTerminacion(nombre: string, tipo: string): string {
  if (!/^(image\/|application\/pdf\b)/i.test(tipo) || terminaciones.test(nombre)) return nombre
  const [, clase = 'ico'] = /\/(png|jpe?g|gif|webp|avif|bmp|tiff|hei[cf]|svg|pdf)\b/i.exec(tipo) ?? []
  return `${nombre}.${clase.toLowerCase()}`
}

const nombreCorto = (objeto: Objeto): string => objeto.name.slice(objeto.name.lastIndexOf('/') + 1)

const codificar = (texto: string): string =>
  encodeURIComponent(texto).replace(/['()*!]/g, (signo) => `%${signo.charCodeAt(0).toString(16)}`)
