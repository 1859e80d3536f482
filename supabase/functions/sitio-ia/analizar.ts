/*
 * Finds colours, a style and a use for each photo from a draft's logo and pictures. `analizar`
 * picks and reads the files, works out an answer of its own with `analizarEnCasa`, and then puts
 * the same pictures to the provider. `revisar` lays the provider's answer over the house's own,
 * value by value, so an unusable part costs only that part.
 */
import type { ColoresIA, ImagenIA } from '../_comun/BorradorIA.ts'
import { paisDe } from '../_comun/paises.ts'
import { type ArchivoLeido, type Encargo, leerArchivos, preguntar } from './Encargo.ts'
import { campos, listaDe, textoDe, unoDe } from './leerDe.ts'
import { analizarEnCasa } from './propio/analizarEnCasa.ts'
import { medidasDeImagen } from './propio/medidasDeImagen.ts'

/** What the logo and the photos tell. */
export interface Analisis {
  readonly colores: ColoresIA
  /** How the restaurant's marks look, in a few words. */
  readonly estilo: string
  readonly imagenes: readonly ImagenIA[]
}

/** So many pictures are looked at in a run, those of the menu included. */
const MAX_IMAGENES = 20
/** What fits into one question. */
const BYTES = 18_000_000
const ESPERA_MS = 120_000

/**
 * Serves twice: as the choice offered in `FORMA` and as the check on what comes back.
 */
const USOS_DE_FOTO = ['hero', 'historia', 'galeria', 'descartar'] as const

const instrucciones = (
  pais: string,
) => `Eres director de arte y preparas el sitio web de un restaurante en ${pais}. Recibes su logo, si lo tiene, y sus fotos,
en el orden de la lista.
Elige tres colores en hexadecimal (#rrggbb) que salgan del logo, o de las fotos si no hay logo: el principal para botones, el
secundario, oscuro, para bandas, y el de acento. Describe en una frase corta cómo se ve la marca.
De cada foto di para qué sirve: "hero" para la mejor foto horizontal, "historia" para el lugar o su gente, "galeria" para las
demás que se antojan, "descartar" para las borrosas, oscuras o que no son del restaurante. Descríbela en "alt" en español, en
menos de 100 letras, solo con lo que se ve; si es un platillo, con su nombre.`

const texto = { type: 'string' }
const objeto = (properties: Record<string, object>) => ({
  type: 'object',
  additionalProperties: false,
  required: Object.keys(properties),
  properties,
})
const FORMA = objeto({
  colores: objeto({ primario: texto, secundario: texto, acento: texto }),
  estilo: texto,
  fotos: {
    type: 'array',
    items: objeto({
      numero: { type: 'integer' },
      uso: { type: 'string', enum: USOS_DE_FOTO },
      alt: texto,
      razon: texto,
    }),
  },
})

export async function analizar(encargo: Encargo): Promise<Analisis> {
  const { archivos } = encargo.borrador
  const esFoto = ({ tipo, mime }: { tipo: string; mime: string }) =>
    tipo !== 'menu' && mime.startsWith('image/')
  // Menu pictures use up places without being read here: with 8 of them, 12 remain for logo and
  // photos.
  const delMenu = archivos.filter(({ tipo, mime }) => tipo === 'menu' && mime.startsWith('image/')).length
  // The logo goes first, so that neither the count nor the byte limit drops it in favour of a
  // photo; the others keep their order. `Math.max` matters with more than 20 menu pictures, since
  // a negative end would make `slice` cut from the back instead of returning nothing.
  const elegidos = archivos
    .filter(esFoto)
    .toSorted((a, b) => Number(b.tipo === 'logo') - Number(a.tipo === 'logo'))
    .slice(0, Math.max(0, MAX_IMAGENES - delMenu))
  // A document that is called a photo would leave its place in the page empty.
  const leidos = (await leerArchivos(encargo, elegidos, BYTES)).filter(({ datos }) => medidasDeImagen(datos))
  // Made before asking, as it is the whole answer without pictures or without a reply, and fills
  // the gaps in a partial one.
  const deCasa = analizarEnCasa(encargo, leidos)
  if (leidos.length === 0) return deCasa

  // Numbers start at 1 and follow the order of `imagenes` below; `revisar` finds each photo again
  // by that number.
  const lista = leidos.map(({ tipo, nombre }, i) => `${i + 1}. ${tipo}: ${nombre}`).join('\n')
  const visto = await preguntar(encargo, {
    instrucciones: instrucciones(paisDe(encargo.empresa.country).name),
    texto: `${encargo.empresa.name}\n${lista}`,
    imagenes: leidos.map(({ mime, datos }) => ({ tipo: mime, datos })),
    forma: FORMA,
    esperaMs: ESPERA_MS,
  })
  return visto ? revisar(visto, leidos, deCasa) : deCasa
}

/** What was seen, with what we know ourselves where it makes no sense. */
function revisar(visto: unknown, leidos: readonly ArchivoLeido[], deCasa: Analisis): Analisis {
  const { colores, estilo, fotos } = campos(visto)
  // "#C0392B" is accepted as "#c0392b", while "#fff" or a colour's name gives way to the house's
  // colour.
  const color = (nombre: keyof ColoresIA) => {
    const valor = textoDe(campos(colores)[nombre], 7).toLowerCase()
    return /^#[\da-f]{6}$/.test(valor) ? valor : deCasa.colores[nombre]
  }
  // If a number comes twice, the later entry wins.
  const vistas = new Map(listaDe(fotos).map((foto) => [campos(foto).numero, campos(foto)]))
  return {
    colores: { primario: color('primario'), secundario: color('secundario'), acento: color('acento') },
    estilo: textoDe(estilo, 200) || deCasa.estilo,
    imagenes: deCasa.imagenes.map((imagen) => {
      // The third picture read has index 2 and looks up 3. One that is not among `leidos` gives -1
      // and looks up 0, a number that the list never hands out.
      const foto = vistas.get(leidos.findIndex(({ ruta }) => ruta === imagen.archivo) + 1)
      // The logo keeps its use, which is not among those the provider can choose.
      if (!foto || imagen.uso === 'logo') return imagen
      return {
        archivo: imagen.archivo,
        uso: unoDe(foto.uso, USOS_DE_FOTO) ?? imagen.uso,
        alt: textoDe(foto.alt, 140) || imagen.alt,
        razon: textoDe(foto.razon, 200),
      }
    }),
  }
}
