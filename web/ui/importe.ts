interface FormatoDeImportes {
  /** The decimal mark; the other one of the two separates thousands. */
  readonly marca: '.' | ','
  readonly simbolo: string
  /** How many people pay with. */
  readonly decimales: 0 | 2
}

let formato: FormatoDeImportes = { marca: '.', simbolo: '$', decimales: 2 }
let fijado = ''

/** Sets how the restaurant writes amounts. The company store calls this, since this toolkit does not know the store. */
export function fijarFormatoDeImportes(locale: string, moneda: string, decimales: 0 | 2): void {
  const clave = `${locale} ${moneda}`
  if (clave === fijado) return
  fijado = clave
  formato = { marca: marcaDecimal(locale), simbolo: simboloDe(locale, moneda), decimales }
}

export const simboloDeImportes = () => formato.simbolo
export const marcaDeImportes = () => formato.marca
export const hayCentavos = () => formato.decimales > 0

function marcaDecimal(locale: string): '.' | ',' {
  const partes = new Intl.NumberFormat(locale).formatToParts(1.5)
  return partes.some(({ type, value }) => type === 'decimal' && value === ',') ? ',' : '.'
}

function simboloDe(locale: string, currency: string): string {
  try {
    const opciones = { style: 'currency', currency, currencyDisplay: 'narrowSymbol' } as const
    const partes = new Intl.NumberFormat(locale, opciones).formatToParts(0)
    return partes.find(({ type }) => type === 'currency')?.value ?? '$'
  } catch {
    // The restaurant's currency is no currency code.
    return '$'
  }
}

/**
 * What is left of a typed or pasted amount: digits, marks, and a minus sign, which is there to be refused. While the
 * other mark stands alone it stays as typed: nobody knows yet whether "1,50" goes on to "1,500".
 */
export function limpiarImporte(texto: string): string {
  const { marca } = formato
  const signo = /[-−]/.test(texto) ? '-' : ''
  const escrito = texto.replace(/[^\d.,]/g, '').replace(/^0+(?=\d)/, '')
  if (!hayCentavos() || !escrito.includes(marca)) return signo + escrito
  // The text was copied from a place where the two marks have each other's meaning.
  const ajeno = (marca === '.' ? /,\d{1,2}$/ : /\.\d{1,2}$/).exec(escrito)
  const corte = ajeno?.index ?? escrito.indexOf(marca)
  const [enteros, decimales] = [escrito.slice(0, corte), escrito.slice(corte)].map(soloCifras)
  return `${signo}${enteros || '0'}${marca}${decimales?.slice(0, 2)}`
}

const soloCifras = (texto: string) => texto.replace(/\D/g, '')

/** The amount that a text says; nothing typed is nothing. Below zero it is for `esImporte` to refuse. */
export function leerImporte(texto: string): number {
  const limpio = limpiarImporte(texto)
  const [decimales = ''] = /[.,]\d{1,2}$/.exec(limpio) ?? []
  const enteros = limpio.slice(0, limpio.length - decimales.length)
  const monto = Number(`${soloCifras(enteros)}.${soloCifras(decimales)}0`)
  return limpio.startsWith('-') ? -monto : monto
}

/**
 * Whether a text says an amount that can be paid: no price, payment or count has a minus sign. No cents are taken where none go
 * round, because "12.5" may be on its way to twelve thousand five hundred; bills in the books have them all the same.
 */
export function esImporte(texto: string, { conSigno = false, deLibros = false } = {}): boolean {
  if (!/\d/.test(texto) || (!conSigno && limpiarImporte(texto).startsWith('-'))) return false
  return deLibros || hayCentavos() || Number.isInteger(leerImporte(texto))
}

/** A number as a field for amounts holds it: "250,5" where the comma parts whole from hundredths. */
export function escribirImporte(monto: number | string): string {
  const texto = hayCentavos() ? String(monto) : String(monto).replace(/\.00$/, '')
  return texto.replace('.', formato.marca)
}
