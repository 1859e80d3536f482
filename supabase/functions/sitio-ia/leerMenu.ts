/*
 * Reads the dishes and prices off the files of one menu part. A language model is asked first, and
 * a reader of the house steps in when its answer has no list of categories. Either way the prices
 * go through enMiles at the end, because menus in some currencies leave out the thousands.
 */
import type { CategoriaIA, PlatilloIA } from '../_comun/BorradorIA.ts'
import { type ArchivoLeido, type Encargo, leerArchivos, preguntar } from './Encargo.ts'
import { enMiles } from './enMiles.ts'
import { campos, listaDe, textoDe, unoDe } from './leerDe.ts'
import { leerMenuEnCasa } from './propio/leerMenuEnCasa.ts'

const ESPERA_MS = 130_000
/**
 * The most dishes kept from one answer, over all its categories together.
 */
const PLATILLOS = 400

const INSTRUCCIONES = `Lees la carta de un restaurante para pasarla a su sistema de ventas. Copia cada categoría y cada
platillo o bebida en su orden, con mayúsculas y minúsculas normales y sin corregir lo que venden. "precio" es el número; null
si no se lee o no tiene. Un punto o una coma antes de tres cifras separa miles: "25.000" son veinticinco mil. "precio_texto" es
el precio como está escrito. Si un platillo tiene varios tamaños con precios distintos, pon uno por tamaño con el tamaño en el
nombre. "confianza" es "alta" si leíste bien nombre y precio, "media" si dudas de uno y "baja" si adivinaste. No inventes
descripciones ni platillos.`

const texto = { type: 'string' }
/**
 * Every field is required, so a price that cannot be read has to come as null. platilloDe checks
 * the values again all the same.
 */
const FORMA = {
  type: 'object',
  additionalProperties: false,
  required: ['categorias'],
  properties: {
    categorias: {
      type: 'array',
      items: {
        type: 'object',
        additionalProperties: false,
        required: ['nombre', 'platillos'],
        properties: {
          nombre: texto,
          platillos: {
            type: 'array',
            items: {
              type: 'object',
              additionalProperties: false,
              required: ['nombre', 'descripcion', 'precio', 'precio_texto', 'confianza'],
              properties: {
                nombre: texto,
                descripcion: texto,
                precio: { type: ['number', 'null'] },
                precio_texto: texto,
                confianza: { type: 'string', enum: ['alta', 'media', 'baja'] },
              },
            },
          },
        },
      },
    },
  },
}

/** The dishes on one part of the menu. */
export async function leerMenu(encargo: Encargo, rutas: readonly string[]): Promise<readonly CategoriaIA[]> {
  const { archivos } = encargo.borrador
  // Only files that belong to the draft are read, in the draft's order and not in that of rutas.
  const leidos: readonly ArchivoLeido[] = await leerArchivos(
    encargo,
    archivos.filter(({ ruta }) => rutas.includes(ruta)),
  )
  if (leidos.length === 0) return []
  const visto = await preguntar(encargo, {
    instrucciones: INSTRUCCIONES,
    texto: 'Esta es la carta.',
    imagenes: leidos.map(({ mime, datos }) => ({ tipo: mime, datos })),
    forma: FORMA,
    esperaMs: ESPERA_MS,
  })
  // An empty list is a valid answer and stays empty; only a missing one sends the files to the
  // house's reader.
  const categorias = Array.isArray(campos(visto).categorias) ? revisar(visto) : await leerMenuEnCasa(leidos)
  return enMiles(categorias, encargo.empresa.currency)
}

function revisar(visto: unknown): readonly CategoriaIA[] {
  let quedan = PLATILLOS
  return listaDe(campos(visto).categorias).flatMap((categoria) => {
    const { nombre, platillos } = campos(categoria)
    // The limit runs across categories: after 250 dishes, a second category of 200 keeps 150, and
    // later ones are dropped because nothing is left for them.
    const leidos = listaDe(platillos).flatMap(platilloDe).slice(0, quedan)
    quedan -= leidos.length
    return leidos.length > 0 ? [{ nombre: textoDe(nombre, 60), platillos: leidos }] : []
  })
}

/**
 * Gives a list of one or none, so that flatMap drops dishes without a name. A price below zero, or
 * of a million or more, becomes null while the dish stays, and an unknown confidence counts as
 * "baja".
 */
function platilloDe(leido: unknown): PlatilloIA[] {
  const { nombre, descripcion, precio, precio_texto, confianza } = campos(leido)
  const llamado = textoDe(nombre, 120)
  if (!llamado) return []
  return [
    {
      nombre: llamado,
      descripcion: textoDe(descripcion, 500),
      precio: typeof precio === 'number' && precio >= 0 && precio < 1_000_000 ? precio : null,
      precio_texto: textoDe(precio_texto, 60),
      confianza: unoDe(confianza, ['alta', 'media', 'baja']) ?? 'baja',
      foto: null,
    },
  ]
}
