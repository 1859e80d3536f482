import type { CategoriaIA, PlatilloIA } from '../../_comun/BorradorIA.ts'
import { MONEDA, type Renglon } from './columnas.ts'
import { esAviso, esLetrero, esRecargo } from './letreros.ts'

/**
 * A price at the end of a line, whatever leads the eye there: "Agua de jamaica ..... $ 28.00", "Ajiaco 25.000", "Caña 2'50 €",
 * "Completo $1.990.-", "Burger 28K". What follows a digit and a mark is the end of an hour, a date or a telephone number.
 */
const CON_PRECIO = new RegExp(
  String.raw`^(?<nombre>.*?\p{L}.*?)[\s.·…_\-–—:=]*(?<signo>${MONEDA})?\s*(?<!\d|\d[.,:'’/x×-]|#)(?<entero>\d{1,3}(?:[.,]\d{3})+|\d{1,6})(?<centavos>[.,'’]\d{1,2})?(?<miles>\s?k\b|\s?mil\b)?\s*(?:\.?[-–]+)?\s*(?<moneda>${MONEDA}|m\.?n\b)?\s*(?:c\/u|\.)?$`,
  'iu',
)
/** "600 ml", "1/2 litro", "10 piezas": numbers that belong to the name. */
const MEDIDA =
  /\d+(?:[.,/]\d+)?\s*(?:ml|cl|lt?s?|litros?|kg|kilos?|grs?|g|oz|onzas?|cm|pzas?|piezas?|pz|personas?|pax|unidades|uds?|un|sabores|quesos|%|°)(?!\p{L})/giu
/** What stands in a name when a line has several prices, as for a small and a large one. */
const OTRO_PRECIO = /\p{Sc}\s*\d|\d\s*\p{Sc}|\d[.,'’]\d\d\b|\d[.,]\d{3}\b/u
const SEGURO = 85
/** No dish takes more, and a page without line ends would be looked through for minutes. */
const LARGO_DE_RENGLON = 250
/** So many times dearer or cheaper than the others is no price, unless it is written as one. Nor is a year. */
const FUERA_DE_LUGAR = 8

interface ConPrecio {
  readonly nombre: string
  readonly precio: number
  readonly escrito: string
  /** Written as nothing else is: with a sign, with cents or with parted thousands. */
  readonly claro: boolean
  readonly varios: boolean
}

/**
 * The dishes that the lines of a menu name. A line without a price opens a category, or tells more of the dish above it. What
 * may be no dish, or have another price, is of low confidence: nobody sells it before he has looked at it.
 */
export function menuDeRenglones(renglones: readonly Renglon[]): readonly CategoriaIA[] {
  const leidos = renglones.flatMap(({ texto, certeza }) => {
    const escrito = texto.slice(0, LARGO_DE_RENGLON).replace(/\s+/g, ' ').trim()
    if (!/\p{L}{3}/u.test(escrito)) return []
    const conPrecio = leerPrecio(escrito)
    const esDeOtraCosa = conPrecio?.claro ? false : esLetrero(escrito) || (!conPrecio && esAviso(escrito))
    return esDeOtraCosa ? [] : [{ escrito, certeza, conPrecio }]
  })
  const precios = leidos.flatMap(({ conPrecio }) => conPrecio?.precio ?? []).toSorted((a, b) => a - b)
  const mediano = precios[Math.floor(precios.length / 2)] ?? 0
  const conMarcas = leidos.filter(({ conPrecio }) => conPrecio?.claro).length * 2 > precios.length
  const enMayusculas = leidos.some(
    ({ escrito, conPrecio }, i) => !conPrecio && leidos[i + 1]?.conPrecio && esMayuscula(escrito),
  )

  const categorias: { nombre: string; platillos: PlatilloIA[] }[] = []
  let titulo = ''
  leidos.forEach(({ escrito, certeza, conPrecio }, i) => {
    const anterior = categorias.at(-1)?.platillos.at(-1)
    if (!conPrecio) {
      const abreLista = !enMayusculas && leidos[i + 1]?.conPrecio && leidos[i + 2]?.conPrecio
      if (anterior && !titulo && !esTitulo(escrito, Boolean(abreLista))) {
        const descripcion = `${anterior.descripcion} ${escrito}`.trim().slice(0, 500)
        categorias.at(-1)?.platillos.splice(-1, 1, { ...anterior, descripcion })
      } else titulo = escrito
      return
    }
    if (titulo || categorias.length === 0) {
      categorias.push({ nombre: comoNombre(titulo || 'General').slice(0, 60), platillos: [] })
      titulo = ''
    }
    const { nombre, precio, escrito: precio_texto, claro, varios } = conPrecio
    const raro =
      precio * FUERA_DE_LUGAR < mediano ||
      precio > mediano * FUERA_DE_LUGAR ||
      (conMarcas && precio > 1800 && precio < 2100)
    const duda = varios || precio === 0 || esRecargo(nombre) || (raro && !claro)
    categorias.at(-1)?.platillos.push({
      nombre: comoNombre(nombre).slice(0, 120),
      descripcion: '',
      precio,
      precio_texto,
      confianza: duda ? 'baja' : certeza >= SEGURO && !esLetrero(escrito) ? 'alta' : 'media',
      foto: null,
    })
  })
  return categorias
}

function leerPrecio(renglon: string): ConPrecio | null {
  const { nombre, signo, entero, centavos = '', miles, moneda } = CON_PRECIO.exec(renglon)?.groups ?? {}
  if (!nombre || !entero) return null
  const sinMedidas = nombre.replace(MEDIDA, '')
  const precio = Number(entero.replace(/\D/g, '') + centavos.replace(/^\D/, '.')) * (miles ? 1000 : 1)
  return {
    nombre,
    precio,
    escrito: `${entero}${centavos}${miles ?? ''}`,
    claro: Boolean(signo || moneda || centavos || miles || /\D/.test(entero)),
    // "Cerveza 45 60", but neither "Rioja 2018 24" nor "Caguama 2 150". Where prices have a sign, others have one too.
    varios:
      OTRO_PRECIO.test(sinMedidas) ||
      (!signo &&
        (sinMedidas.match(/\d+/g) ?? []).some((n) => Number(n) * 4 > precio && Number(n) < precio * 4)),
  }
}

/** What menus call their parts. */
const PARTES =
  /^(?:(?:para|nuestr[oa]s|platos?|platillos|men[uú]|barra de|del?)\s)*(?:entradas|entrantes|aperitivos|botanas|antojitos|picadas|picar|picoteo|compartir|empezar|sopas|cremas|caldos|ensaladas|tacos|tortas|quesadillas|hamburguesas|s[aá]ndwiches|pizzas|pastas|arroces|carnes|aves|pescados|mariscos|ceviches|fuertes|fondos?|primeros|segundos|principales|especialidades|guarniciones|acompañamientos|agregados|extras|adicionales|postres|dulces|helados|bebidas|refrescos|aguas|jugos|licuados|caf[eé]s?|cervezas|vinos|c[oó]cteles|tragos|licores|desayunos|almuerzos|comidas|cenas|combos|paquetes|promociones|infantil|niños|empanadas|completos|arepas|tapas|raciones|bocadillos)(?=$|,|\s(?:y|e|&|del?|calientes|fr[ií][oa]s|para)\b)/iu

/**
 * Titles are written in capitals, name a part of the menu or open a list. What explains a dish is longer, begins in small
 * letters or joins what is in it.
 */
function esTitulo(texto: string, abreLista: boolean): boolean {
  if (PARTES.test(texto)) return texto.length <= 40
  if (texto.includes(',')) return false
  if (esMayuscula(texto)) return true
  if (/^\p{Lu}\p{Ll}+s$/u.test(texto)) return true
  if (/^\p{Ll}/u.test(texto) || texto.length > 28) return false
  return abreLista && !/\s(?:y|e|o|u|con|sin|en|al?)\s/iu.test(texto)
}

const esMayuscula = (texto: string) => texto === texto.toUpperCase()

function comoNombre(texto: string): string {
  const limpio = texto.replace(/^[^\p{L}\d]+|[^\p{L}\d)]+$/gu, '')
  if (!esMayuscula(limpio)) return limpio
  return limpio.charAt(0) + limpio.slice(1).toLowerCase()
}
