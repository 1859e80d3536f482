/** A word, or several that stand close together, with where it begins and ends on the page. */
interface Pedazo {
  readonly texto: string
  readonly desde: number
  readonly hasta: number
  readonly alto: number
  /** From 0 to 100, how sure the reader was of it. */
  readonly certeza: number
}

export interface Renglon {
  readonly texto: string
  readonly certeza: number
}

type Linea = readonly Pedazo[]

/** How menus name the money, in the countries where restaurants sign up. */
export const MONEDA = String.raw`\p{Sc}|\bS\/\.?|\bQ|mxn|cop|clp|ars|pen|gtq|crc|dop|eur|usd|pesos|soles|quetzales|colones|euros`
const ACABA_EN_PRECIO = new RegExp(String.raw`\d\s*(?:${MONEDA})?\.?$`, 'iu')

/**
 * The lines of a page in the order in which people read them: one column of dishes after the other. Read straight across,
 * two dishes would become one, with the name of the first and the price of the second.
 */
export function porColumnas(lineas: readonly Linea[]): readonly Renglon[] {
  const orilla = segundaColumna(lineas)
  if (orilla === null) {
    return lineas.flatMap((linea) => {
      if (linea.length === 0) return []
      const suma = linea.reduce((total, { certeza }) => total + certeza, 0)
      return [{ texto: textoDe(linea), certeza: suma / linea.length }]
    })
  }
  const partidas = lineas.map((linea) => {
    // A title over the whole page belongs to no column.
    if (linea.some((pedazo) => cruza(pedazo, orilla))) return { izquierda: linea, derecha: [] }
    return {
      izquierda: linea.filter(({ desde }) => desde < orilla),
      derecha: linea.filter(({ desde }) => desde >= orilla),
    }
  })
  return [
    ...porColumnas(partidas.map(({ izquierda }) => izquierda)),
    ...porColumnas(partidas.map(({ derecha }) => derecha)),
  ]
}

const textoDe = (linea: Linea) => linea.map(({ texto }) => texto).join(' ')
const cruza = ({ desde, hasta }: Pedazo, orilla: number) => desde < orilla && hasta > orilla

/** Where a second column begins: there names start, and most lines beside it have already ended in a price. */
function segundaColumna(lineas: readonly Linea[]): number | null {
  const altos = lineas.flat().map(({ alto }) => alto)
  const alto = altos.toSorted((a, b) => a - b)[Math.floor(altos.length / 2)] ?? 0
  const posibles = lineas.flatMap((linea) =>
    linea.flatMap(({ texto, desde }, i) => {
      const antes = linea[i - 1]
      return antes && /\p{L}/u.test(texto) && desde - antes.hasta >= alto ? [desde - alto / 2] : []
    }),
  )
  let mejor: { readonly orilla: number; readonly precios: number } | null = null
  for (const orilla of new Set(posibles.toSorted((a, b) => a - b))) {
    const enteras = lineas.filter((linea) => !linea.some((pedazo) => cruza(pedazo, orilla)))
    const dobles = enteras.filter(
      (linea) => linea.some((p) => p.desde < orilla) && linea.some((p) => p.desde > orilla),
    )
    const precios = dobles.filter((linea) =>
      ACABA_EN_PRECIO.test(textoDe(linea.filter(({ desde }) => desde < orilla))),
    ).length
    const sirve =
      precios >= 2 && precios * 2 >= dobles.length && lineas.length - enteras.length <= dobles.length
    if (sirve && precios > (mejor?.precios ?? 0)) mejor = { orilla, precios }
  }
  return mejor?.orilla ?? null
}
