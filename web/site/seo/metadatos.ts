import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import type { Metadatos } from '@/core/pantalla/fijarMetadatos.ts'
import { tituloDePagina } from '@/core/pantalla/useTitulo.ts'

/** What a page says of itself; whatever it leaves out is said by the restaurant. */
export interface OpcionesSeo {
  readonly title?: string | undefined
  readonly description?: string | undefined
  /** Begins with "/". Without it the page has no canonical address of its own. */
  readonly path?: string | undefined
  readonly image?: string | null | undefined
}

interface SitioParaSeo {
  readonly nombre: string | undefined
  readonly descripcion: string | undefined
  readonly imagen: string | null | undefined
  /** Scheme and host of the page's own address. */
  readonly origen: string
}

/** How a page names itself to search engines and in shared links. */
export function metadatos(pagina: OpcionesSeo, sitio: SitioParaSeo): Metadatos {
  const nombre = sitio.nombre || 'Tavrix'
  const titulo = tituloDePagina(pagina.title, nombre)
  const descripcion = pagina.description || sitio.descripcion
  const imagen = pagina.image || sitio.imagen
  const canonica = pagina.path && sitio.origen + pagina.path
  return {
    titulo,
    canonica,
    etiquetas: [
      ['property', 'og:title', titulo],
      ['name', 'twitter:title', titulo],
      ['property', 'og:site_name', nombre],
      ...(descripcion
        ? ([
            ['name', 'description', descripcion],
            ['property', 'og:description', descripcion],
            ['name', 'twitter:description', descripcion],
          ] as const)
        : []),
      ...(imagen
        ? ([
            ['property', 'og:image', absoluta(imagen, sitio.origen)],
            ['name', 'twitter:image', absoluta(imagen, sitio.origen)],
          ] as const)
        : []),
      ...(canonica ? ([['property', 'og:url', canonica]] as const) : []),
    ],
  }
}

/** Whoever shows a shared link asks from elsewhere, and finds no picture by its path alone. */
function absoluta(imagen: string, origen: string): string {
  return urlArchivo(imagen).replace(/^\/(?!\/)/, `${origen}/`)
}
