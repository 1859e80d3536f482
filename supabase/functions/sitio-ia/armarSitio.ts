import type { CategoriaIA, ContenidoIA, ImagenIA, SeccionIA, SitioGenerado } from '../_comun/BorradorIA.ts'
import type { Analisis } from './analizar.ts'
import type { Hechos } from './Hechos.ts'
import type { Redaccion, TipoEscrito } from './Redaccion.ts'

const referencia = (ruta: string) => `archivo:${ruta}`
const EN_GALERIA = 9

/** The site that a draft's files and answers have led to. */
export function armarSitio(
  hechos: Hechos,
  { colores, estilo, imagenes }: Analisis,
  categorias: readonly CategoriaIA[],
  redaccion: Redaccion,
): SitioGenerado {
  const { secciones: textos, contenido, notas, frase, razon } = redaccion
  const { portada, historia, galeria } = repartirFotos(imagenes)
  const seccion = (tipo: TipoEscrito, mas: Readonly<Record<string, unknown>> = {}): SeccionIA => ({
    id: `${tipo.replaceAll('_', '-')}-1`,
    tipo,
    visible: true,
    datos: { ...textos[tipo], ...mas },
  })
  return {
    edicion: crypto.randomUUID(),
    marca: { colores, tagline: frase, tono: hechos.tono ?? '', estilo_detectado: estilo },
    tema: { id: redaccion.estilo, modo: redaccion.modo, razon },
    contenido,
    escrito: contenido,
    secciones: [
      seccion('hero', {
        estilo: portada ? 'imagen_completa' : 'centrado',
        cta: 'pedir',
        ...(portada && { imagen_url: referencia(portada.archivo) }),
      }),
      seccion('destacados'),
      seccion('propuesta'),
      // With nothing to tell and nothing to show it would be a hole in the page.
      {
        ...seccion('historia', historia && { imagen_url: referencia(historia.archivo) }),
        visible: Boolean(hechos.especial || historia),
      },
      seccion('menu_preview'),
      ...(galeria.length >= 3
        ? [
            seccion('galeria', {
              imagenes: galeria.map(({ archivo, alt }) => ({ url: referencia(archivo), alt })),
            }),
          ]
        : []),
      seccion('faq'),
      seccion('ubicacion'),
      seccion('cta_final', { cta: 'pedir' }),
    ],
    menu: { categorias: conFotos(categorias, imagenes) },
    imagenes,
    notas_para_dueno: notas,
  }
}

/** A gallery needs three photos: with fewer to spare they are better seen large. */
function repartirFotos(imagenes: readonly ImagenIA[]) {
  const fotos = imagenes.filter(({ uso }) => uso !== 'logo' && uso !== 'descartar')
  const portada = fotos.find(({ uso }) => uso === 'hero') ?? fotos[0]
  const demas = fotos.filter((foto) => foto !== portada)
  const historia =
    demas.length === 3 ? undefined : (demas.find(({ uso }) => uso === 'historia') ?? demas.at(-1))
  return { portada, historia, galeria: demas.filter((foto) => foto !== historia).slice(0, EN_GALERIA) }
}

/** Dishes with the photo that shows them, going by what the photo is called. */
function conFotos(categorias: readonly CategoriaIA[], imagenes: readonly ImagenIA[]): readonly CategoriaIA[] {
  const fotos = imagenes
    .filter(({ uso }) => uso !== 'logo' && uso !== 'descartar')
    .map(({ archivo, alt }) => ({ archivo, dice: ` ${enPalabras(alt)} ` }))
  return categorias.map((categoria) => ({
    ...categoria,
    platillos: categoria.platillos.map((platillo) => {
      const nombre = enPalabras(platillo.nombre)
      const foto = nombre.length > 3 && fotos.find(({ dice }) => dice.includes(` ${nombre} `))
      return foto ? { ...platillo, foto: referencia(foto.archivo) } : platillo
    }),
  }))
}

const enPalabras = (texto: string) =>
  texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, ' ')
    .trim()

const PARTES = ['hero', 'about', 'faq', 'seo'] as const
type Textos = ContenidoIA | null | undefined

/** Which of these texts somebody has written by himself, each by its field: those that are not as they were `propuestos`. */
export function textosPropios(textos: Textos, propuestos: Textos): ContenidoIA {
  return Object.fromEntries(
    PARTES.flatMap((parte) => {
      const [suyos, deAntes] = [textos?.[parte], propuestos?.[parte]]
      if (Array.isArray(suyos)) return suyos.length > 0 && !iguales(suyos, deAntes) ? [[parte, suyos]] : []
      const campos = Object.entries(suyos ?? {}).filter(
        ([campo, valor]) => valor && !iguales(valor, Object(deAntes)[campo]),
      )
      return campos.length > 0 ? [[parte, Object.fromEntries(campos)]] : []
    }),
  )
}

/** Texts over those beneath them, field by field; the questions are one. */
export const sobrePoner = (debajo: ContenidoIA, encima: ContenidoIA): ContenidoIA => ({
  ...debajo,
  ...Object.fromEntries(
    Object.entries(encima).map(([parte, valor]) => [
      parte,
      Array.isArray(valor) ? valor : { ...debajo[parte as 'about'], ...valor },
    ]),
  ),
})

/** The database may have changed the order of the keys. */
function iguales(uno: unknown, otro: unknown): boolean {
  if (typeof uno !== 'object' || typeof otro !== 'object' || !uno || !otro) return uno === otro
  const claves = Object.keys(otro)
  return (
    claves.length === Object.keys(uno).length &&
    claves.every((clave) => iguales(Object(uno)[clave], Object(otro)[clave]))
  )
}
