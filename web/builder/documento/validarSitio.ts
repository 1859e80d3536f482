/*
 * Gathers the reasons a design cannot be published yet, as messages in Spanish, and gives an empty
 * list when it finds none. It looks first at the page as a whole, then at each section in page
 * order: its style, the data its type asks for, and example text left in place. The helpers return
 * lists of messages, empty when all is well, so callers spread them into one another without
 * testing. Nothing is changed here and no state is kept.
 */
import { MAX_SECCIONES, nombreDeSeccion } from '@/builder/documento/catalogoSecciones.ts'
import { esInstruccion } from '@/builder/documento/datosPorOmision.ts'
import type { SeccionSitio, Sitio } from '@/builder/documento/Sitio.ts'
import { LARGO_DE_PUNTO, largosAlPublicar } from '@/builder/secciones/camposSeccion.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { type DatosSeccion, type EstiloSeccion, esObjeto } from '@/site/documento/DocumentoSitio.ts'
import { esColorHex } from '@/site/documento/fondoSeccion.ts'
import { rutaDeRefArchivo } from '@/site/documento/imagenSitio.ts'

export interface ProblemaSitio {
  /** Null for what concerns the whole page. */
  readonly seccionId: string | null
  readonly texto: string
}

const FOTO_SIN_SUBIR = 'una foto todavía no está subida al sitio.'

/** What keeps a design from being published, hidden sections included: they are shown with one tap later. */
export function validarSitio({ secciones }: Sitio): readonly ProblemaSitio[] {
  // `every` is true of an empty list, so the length is tested first: a page without sections gets
  // only the message that asks for one, not also the one about all being hidden. A section whose
  // `visible` is undefined counts as shown.
  const delSitio = [
    secciones.length === 0 && 'Agrega al menos una sección.',
    secciones.length > MAX_SECCIONES && `Máximo ${MAX_SECCIONES} secciones.`,
    secciones.length > 0 &&
      secciones.every(({ visible }) => visible === false) &&
      'Todas las secciones están ocultas.',
  ].filter((texto) => texto !== false)
  // The name of its type goes before each section message, and `seccionId` tells apart two
  // sections of the same type.
  return [
    ...delSitio.map((texto) => ({ seccionId: null, texto })),
    ...secciones.flatMap((seccion) =>
      [
        ...problemasDeEstilo(estiloEnUso(seccion)),
        ...problemasDeDatos(seccion),
        ...instruccionesEn(seccion),
      ].map((texto) => ({
        seccionId: seccion.id,
        texto: `${nombreDeSeccion(seccion.tipo)}: ${texto}`,
      })),
    ),
  ]
}

/** The video behind a page's opening counts only where it is shown: its control stands nowhere else. */
function estiloEnUso({ tipo, datos, estilo = {} }: SeccionSitio): EstiloSeccion {
  // A hero set to 'centrado' with `fondo` 'video' and no video chosen passes, because both fields
  // are dropped before the check. `fondo_imagen` stays in, so a photo there that is still to be
  // uploaded is reported all the same.
  if (tipo !== 'hero' || !['dividido', 'centrado'].includes(String(datos.estilo))) return estilo
  const { fondo: _, fondo_video: __, ...resto } = estilo
  return resto
}

function problemasDeEstilo({ fondo, fondo_color, fondo_imagen, fondo_video }: EstiloSeccion): string[] {
  return [
    fondo === 'video' && !fondo_video && 'elige el video de fondo (o cambia el tipo de fondo).',
    fondo === 'imagen' && !fondo_imagen && 'elige la foto de fondo (o cambia el tipo de fondo).',
    fondo === 'color' && !esColorHex(fondo_color) && 'elige el color de fondo.',
    // An upload that has not ended: only this page can play it.
    String(fondo_video).startsWith('blob:') && 'el video de fondo todavía no está subido.',
    ...fotoSinSubir(fondo_imagen),
  ].filter((texto) => typeof texto === 'string')
}

function problemasDeDatos(seccion: SeccionSitio): string[] {
  const { tipo, datos } = seccion
  switch (tipo) {
    case 'hero':
      return [
        ...exigir(seccion, 'titulo'),
        ...exigir(seccion, 'subtitulo'),
        ...fotoSinSubir(datos.imagen_url),
      ]
    case 'propuesta':
      return problemasDePuntos(comoLista(datos.items))
    case 'destacados':
    case 'menu_preview':
      return exigir(seccion, 'titulo')
    case 'ubicacion':
      return [...exigir(seccion, 'titulo'), ...siHay(seccion, 'texto')]
    case 'historia':
      return [...exigir(seccion, 'titulo'), ...exigir(seccion, 'texto'), ...fotoSinSubir(datos.imagen_url)]
    case 'galeria':
      return problemasDeFotos(comoLista(datos.imagenes))
    case 'promocion':
    case 'cta_final':
    case 'texto':
      return [...exigir(seccion, 'titulo'), ...exigir(seccion, 'texto')]
    case 'banner':
      return [...exigir(seccion, 'titulo'), ...siHay(seccion, 'texto'), ...fotoSinSubir(datos.imagen_url)]
    // Other types have no required data, but their style and example text are still checked.
    default:
      return []
  }
}

/** Hidden, they are said to nobody. */
const instruccionesEn = ({ visible, datos }: SeccionSitio): string[] =>
  (['titulo', 'texto'] as const)
    .filter((campo) => visible !== false && esInstruccion(datos[campo]))
    .map((campo) => `${CAMPOS[campo]} todavía es el de ejemplo: escribe el tuyo.`)

const CAMPOS = { titulo: 'el título', subtitulo: 'el subtítulo', texto: 'el texto' } as const

const LARGO_DE_TITULO = 120

function exigir(seccion: SeccionSitio, campo: keyof typeof CAMPOS): string[] {
  return textoDe(seccion.datos[campo]) ? siHay(seccion, campo) : [`falta ${CAMPOS[campo]}.`]
}

function siHay({ tipo, datos }: SeccionSitio, campo: keyof typeof CAMPOS): string[] {
  const texto = textoDe(datos[campo]) ?? ''
  // With a limit of 120, a text of 120 characters passes and one of 121 does not. Without text the
  // length is 0, so an optional field left empty passes.
  const limite = largosAlPublicar(tipo)[campo] ?? LARGO_DE_TITULO
  return texto.length > limite ? [`${CAMPOS[campo]} es muy largo (máximo ${limite}).`] : []
}

function problemasDePuntos(puntos: readonly DatosSeccion[]): string[] {
  return [
    ...(puntos.length < 3 || puntos.length > 4 ? ['necesita de 3 a 4 puntos.'] : []),
    ...puntos.flatMap(({ titulo, texto }, lugar) => {
      // An incomplete point returns here, so it gets no second message about its length.
      if (!textoDe(titulo) || !textoDe(texto)) return `al punto ${lugar + 1} le falta título o texto.`
      return String(texto).length > LARGO_DE_PUNTO
        ? `el texto del punto ${lugar + 1} es muy largo (máximo ${LARGO_DE_PUNTO}).`
        : []
    }),
  ]
}

/**
 * One photo can give two messages, unlike a point. With two uploaded photos, the second without
 * `alt`, the result is the message about the count and the one for photo 2.
 */
function problemasDeFotos(fotos: readonly DatosSeccion[]): string[] {
  return [
    ...(fotos.length < 3 || fotos.length > 9 ? ['necesita de 3 a 9 fotos (o elimínala).'] : []),
    ...fotos.flatMap(({ url, alt }, lugar) => [
      ...fotoSinSubir(url),
      ...(textoDe(alt) ? [] : [`a la foto ${lugar + 1} le falta su descripción.`]),
    ]),
  ]
}

/**
 * An empty or missing value gives nothing, so a hero without a picture passes; only a string in
 * which rutaDeRefArchivo finds a path is reported.
 */
const fotoSinSubir = (valor: unknown) =>
  typeof valor === 'string' && rutaDeRefArchivo(valor) ? [FOTO_SIN_SUBIR] : []

/** Keeps what is no entry, since its place counts too. */
const comoLista = (valor: unknown): readonly DatosSeccion[] =>
  Array.isArray(valor) ? valor.map((entrada) => (esObjeto(entrada) ? entrada : {})) : []
