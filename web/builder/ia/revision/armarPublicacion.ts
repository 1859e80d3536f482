import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { esRefArchivo, rutaRefArchivo } from '@/builder/secciones/FotoBorrador.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'

type UrlsPublicas = Readonly<Record<string, string>>

/** A reviewed site as the public will see it. */
export interface PublicacionIA extends Pick<RevisionIA, 'tema' | 'secciones' | 'contenido'> {
  readonly marca: {
    readonly primary_color: string | undefined
    readonly secondary_color: string | undefined
    readonly tagline: string
    readonly logo_url?: string
  }
}

const LARGO_DE_FRASE = 160

const fotosDe = (datos: SeccionSitio['datos']): readonly unknown[] =>
  Array.isArray(datos.imagenes) ? datos.imagenes : []

/**
 * Where the pictures lie that the public cannot see yet, each once. Those of hidden sections count too: they may be shown
 * again in the editor, which has no way to the draft's files.
 */
export function imagenesPorPublicar(secciones: readonly SeccionSitio[]): readonly string[] {
  const valores = secciones.flatMap(({ datos }) => [
    datos.imagen_url,
    ...fotosDe(datos).map((foto) => Object(foto).url),
  ])
  return [...new Set(valores.filter(esRefArchivo).map(rutaRefArchivo))]
}

/** The sections with public addresses for their pictures. Those without one are left out. */
export function resolverImagenesSecciones(
  secciones: readonly SeccionSitio[],
  urls: UrlsPublicas,
): readonly SeccionSitio[] {
  const publica = (valor: unknown) => (esRefArchivo(valor) ? urls[rutaRefArchivo(valor)] : valor)
  return secciones.map((seccion) => {
    const { imagen_url, ...datos } = seccion.datos
    const foto = publica(imagen_url)
    const imagenes = fotosDe(datos)
      .filter(esObjeto)
      .map((una) => ({ ...una, url: publica(una.url) }))
      .filter(({ url }) => typeof url === 'string' && url)
    return {
      ...seccion,
      datos: { ...datos, ...(foto ? { imagen_url: foto } : {}), ...(datos.imagenes ? { imagenes } : {}) },
    }
  })
}

export const armarDiseno = (
  { tema, secciones }: Pick<RevisionIA, 'tema' | 'secciones'>,
  urls: UrlsPublicas,
) => ({
  tema,
  secciones: resolverImagenesSecciones(secciones, urls),
})

export function armarPublicacion(
  { tema, secciones, contenido, marca }: RevisionIA,
  urls: UrlsPublicas,
  logo?: string,
): PublicacionIA {
  return {
    ...armarDiseno({ tema, secciones }, urls),
    contenido,
    marca: {
      primary_color: tema.colores.primario,
      secondary_color: tema.colores.secundario,
      tagline: marca.tagline.slice(0, LARGO_DE_FRASE),
      ...(logo && { logo_url: logo }),
    },
  }
}
